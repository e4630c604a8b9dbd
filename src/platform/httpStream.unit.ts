import type { OpenHttpStream } from "./httpStream.types";

/** What a test may do to the device: let it read answers only as a whole. */
export const unitHttp = { streams: true };

export const openHttpStream: OpenHttpStream = async (url, options) => {
  const response = await fetch(url, options);
  if (unitHttp.streams) return response;
  return { ok: response.ok, status: response.status, body: null, text: () => response.text() };
};
