// On a busy machine a process stands still for moments, and then everything that has become due happens
// at once: a test's pause is over before what it waited for has begun. So the timers follow a clock that goes
// on in small steps, and none of them is longer than the process has worked. Where nothing holds it up, a
// timer takes as long as ever.
const { setTimeout: setRealTimeout, clearTimeout: clearRealTimeout, setImmediate } = globalThis;
// A test may set another clock.
const now = performance.now.bind(performance);

const STEP_MS = 4;

/** Those that wait, the first one that is due ahead. */
const timers = [];
let workedMs = 0;
let countedAt = 0;
let stepMs = 0;
let step;

function count() {
  // A long one may be off by more.
  workedMs += Math.min(now() - countedAt, 2 * stepMs);
  countedAt = now();
}

function goOn() {
  count();
  clearRealTimeout(step);
  if (timers.length === 0) return;
  const leftMs = Math.max(0, timers[0].dueMs - workedMs);
  stepMs = Math.max(STEP_MS, leftMs / 20);
  step = setRealTimeout(fireNext, Math.min(stepMs, leftMs));
  if (!timers.some(({ isAwaited }) => isAwaited)) step.unref();
}

function fireNext() {
  count();
  if (timers[0]?.dueMs > workedMs + 1) return goOn();
  const timer = timers.shift();
  // What it brings about comes before the next one.
  setImmediate(goOn);
  timer?.work();
}

class Timer {
  isAwaited = true;

  constructor(work, ms) {
    count();
    this.work = work;
    this.dueMs = workedMs + ms;
    const place = timers.findIndex(({ dueMs }) => dueMs > this.dueMs);
    timers.splice(place < 0 ? timers.length : place, 0, this);
    goOn();
  }

  unref() {
    this.isAwaited = false;
    goOn();
    return this;
  }
}

globalThis.setTimeout = (work, ms = 0, ...args) =>
  ms > STEP_MS && ms < 2 ** 31
    ? new Timer(() => work(...args), ms)
    : setRealTimeout(work, ms, ...args);

globalThis.clearTimeout = (timer) => {
  if (!(timer instanceof Timer)) return clearRealTimeout(timer);
  const place = timers.indexOf(timer);
  if (place >= 0) timers.splice(place, 1);
  // Otherwise the process would wait for it.
  goOn();
};
