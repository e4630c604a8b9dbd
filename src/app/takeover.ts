import { getApiMode } from "../backend/api/apiMode";
import { subscribeTerminalEvents } from "../backend/realtime/eventStreams";
import { placeOf } from "../backend/realtime/kick";
import type { SseEvent } from "../backend/realtime/sseParser";
import { ignoreFailure } from "../base/failures";
import { tr } from "../base/i18n/lookup";
import type { Unsubscribe } from "../base/listeners";
import { readRecord, readText } from "../base/reading";
import { getBinding } from "../session/binding";
import { revokeKickedSession } from "../session/forcedEnd";
import { setKickNotice } from "../session/kickNotice";
import { getSession } from "../session/session";
import type { Session, TerminalBinding } from "../session/types";

/** Follows the terminal's events: when somebody else takes the terminal over, the session ends. */
export function startTakeoverWatch(): Unsubscribe {
  const none = () => {};
  try {
    if (getApiMode() !== "real") return none;
    const session = getSession();
    const terminalId = textOf(getBinding()?.terminalId ?? session?.terminalId);
    if (!session || terminalId === "") return none;
    return subscribeTerminalEvents(terminalId, (event) =>
      ignoreFailure("heed a take-over", () => handleTerminalEvent(event)),
    );
  } catch {
    return none;
  }
}

function handleTerminalEvent(event: SseEvent): void {
  if (!textOf(event.type).includes("takeover")) return;
  const { forMe, kickedUserId } = isTakeoverForMe(getSession(), getBinding(), event.data);
  if (!forMe || !revokeKickedSession(kickedUserId || undefined)) return;
  setKickNotice(tr("kicked_msg"));
}

type Takeover = { forMe: boolean; kickedUserId: string };

/**
 * Whether the event ends this device's session. `userId` names the new holder here, unlike in the
 * websocket's messages, where it is the user to sign out.
 */
export function isTakeoverForMe(
  session: Session | null,
  binding: TerminalBinding | null,
  eventData: unknown,
): Takeover {
  if (!session) return { forMe: false, kickedUserId: "" };
  const data = readRecord(eventData);

  if (placeOf(data, session, binding) === "elsewhere") return { forMe: false, kickedUserId: "" };

  const names = [textOf(session.userId), textOf(session.username)];
  const isMe = (name: string) => name !== "" && names.includes(name);
  const kickedUserId = textOf(data.kickedUserId);
  if (kickedUserId !== "") return { forMe: isMe(kickedUserId), kickedUserId };

  const holder = textOf(data.userId ?? data.username);
  const holderDevice = textOf(data.deviceId);
  const ownDevice = textOf(binding?.deviceId ?? session.deviceId);
  const otherDevice = holderDevice !== "" && ownDevice !== "" && holderDevice !== ownDevice;
  return { forMe: (holder !== "" && !isMe(holder)) || otherDevice, kickedUserId: "" };
}

const textOf = (value: unknown) => readText(value).trim();
