import type { OpenHttpStream } from "./httpStream.types";

export const openHttpStream: OpenHttpStream = (url, options) =>
  fetch(url, { ...options, cache: "no-store" });
