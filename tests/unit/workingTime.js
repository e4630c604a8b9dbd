// On a busy machine a process stands still for moments, and then everything that has become due happens
// at once: a test's pause is over before what it waited for has begun. So a timer is counted in small
// parts here, of which none passes faster than the process works. Where nothing holds it up, it takes
// as long as ever.
const { setTimeout: setRealTimeout, clearTimeout: clearRealTimeout } = globalThis;
// A test may set another clock.
const now = performance.now.bind(performance);

const PART_MS = 4;

class WorkingTimeout {
  constructor(work, ms) {
    this.work = work;
    this.leftMs = ms;
    this.isAwaited = true;
    this.waitOn();
  }

  waitOn() {
    // A long one may be off by more.
    const partMs = Math.max(PART_MS, this.leftMs / 20);
    const begun = now();
    this.part = setRealTimeout(
      () => {
        this.leftMs -= Math.min(now() - begun, 2 * partMs);
        if (this.leftMs < 1) this.work();
        else this.waitOn();
      },
      Math.min(partMs, this.leftMs),
    );
    if (!this.isAwaited) this.part.unref();
  }

  unref() {
    this.isAwaited = false;
    this.part.unref();
    return this;
  }
}

globalThis.setTimeout = (work, ms = 0, ...args) =>
  ms > PART_MS && ms < 2 ** 31
    ? new WorkingTimeout(() => work(...args), ms)
    : setRealTimeout(work, ms, ...args);

globalThis.clearTimeout = (timer) =>
  clearRealTimeout(timer instanceof WorkingTimeout ? timer.part : timer);
