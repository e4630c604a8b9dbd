import type { OpenHttpStream } from "./httpStream.types";

/** A test sets `streams` to false to simulate a device that can only read responses as a whole. */
export const unitHttp = { streams: true };

export const openHttpStream: OpenHttpStream = async (url, options) => {
  const response = await fetch(url, { ...options, redirect: "manual" });
  if (unitHttp.streams) return response;
  const { ok, status, headers } = response;
  return { ok, status, headers, body: null, text: () => response.text() };
};
