// Makes `setTimeout` count only the time in which the process has run. A busy machine stops the
// process for moments. Afterwards, all timers that are due would fire together, and a test's pause
// would be over before the app has done its work. If nothing stops the process, a timer takes as
// long as usual.
const {
  setTimeout: setRealTimeout,
  clearTimeout: clearRealTimeout,
  setInterval: setRealInterval,
  setImmediate,
} = globalThis;
// Kept, because a test may replace the clock.
const now = performance.now.bind(performance);

const STEP_MS = 4;

/** All running timers, the next one to end first. */
const timers = [];
const intervals = [];
let hasEnded = false;
let workedMs = 0;
let countedAt = 0;
let stepMs = 0;
let step;

function count() {
  // Counts at most twice the planned step. Any time beyond that, the process was stopped.
  workedMs += Math.min(now() - countedAt, 2 * stepMs);
  countedAt = now();
}

function goOn() {
  count();
  clearRealTimeout(step);
  if (hasEnded || timers.length === 0) return;
  const leftMs = Math.max(0, timers[0].dueMs - workedMs);
  stepMs = Math.max(STEP_MS, leftMs / 20);
  step = setRealTimeout(fireNext, Math.min(stepMs, leftMs));
  if (!timers.some(({ isAwaited }) => isAwaited)) step.unref();
}

function fireNext() {
  count();
  if (timers[0]?.dueMs > workedMs + 1) return goOn();
  const timer = timers.shift();
  // All that this timer triggers runs before the next timer.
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
  hasEnded || (ms > STEP_MS && ms < 2 ** 31)
    ? new Timer(() => work(...args), ms)
    : setRealTimeout(work, ms, ...args);

globalThis.clearTimeout = (timer) => {
  if (!(timer instanceof Timer)) return clearRealTimeout(timer);
  const place = timers.indexOf(timer);
  if (place >= 0) timers.splice(place, 1);
  // Updates the real timer, which would otherwise keep the process alive.
  goOn();
};

globalThis.setInterval = (...args) => {
  const interval = setRealInterval(...args);
  intervals.push(interval);
  return hasEnded ? clearInterval(interval) : interval;
};

// Ends all timers for good. Otherwise, those of the app would go on while the same process runs the
// next test files, and would keep it alive after the last one.
globalThis.endTimers = () => {
  hasEnded = true;
  clearRealTimeout(step);
  for (const interval of intervals) clearInterval(interval);
};
