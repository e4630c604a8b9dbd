import { callListener, createListeners, type Unsubscribe } from "../../base/listeners";

/** Whether the backend can be reached, as far as its own words tell. At first nobody knows. */
let isHeard = false;

/** Whether it has answered, and left nobody without an answer since. */
export const isBackendHeard = () => isHeard;

let answers = 0;

/** How often the backend has answered since the app began. */
export const countAnswers = () => answers;

export function noteAnswer(): void {
  answers += 1;
}

const returns = createListeners();

/**
 * Called with the first sign of the backend, and with each one that comes after a request was left without
 * an answer. The listener hears at once of a backend that is there.
 */
export function onBackendHeard(listener: () => void): Unsubscribe {
  if (isHeard) callListener(listener);
  return returns.subscribe(listener);
}

/** The backend has said something, on whichever road. */
export function noteHeard(): void {
  noteAnswer();
  if (isHeard) return;
  isHeard = true;
  returns.notify();
}

/** Learns from a request whether the backend is there. A backend in trouble counts as none. */
export async function heed<Answer extends { status: number }>(
  request: Promise<Answer>,
): Promise<Answer> {
  try {
    const answer = await request;
    if (isTroubled(answer.status)) isHeard = false;
    else noteHeard();
    return answer;
  } catch (error) {
    isHeard = false;
    throw error;
  }
}

/** It is the backend's moment, and not the request: the same may work soon. */
export const isTroubled = (status: number) => [408, 429].includes(status) || status >= 500;
