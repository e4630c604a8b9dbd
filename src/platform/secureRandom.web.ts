// Does nothing, because browsers have secure random numbers.
export {};
