import { fetch } from "expo/fetch";
import type { OpenHttpStream } from "./httpStream.types";

const HEADERS = {
  // Keeps the response out of Android's disk cache, because its address contains the session's
  // token.
  "Cache-Control": "no-store",
  // Prevents Brotli compression. Expo unpacks it in blocks of some kilobytes, so events would
  // arrive late.
  "Accept-Encoding": "identity",
};

// Uses Expo's `fetch`. React Native's own returns a response only when it is complete.
export const openHttpStream: OpenHttpStream = (url, { headers, signal }) =>
  fetch(url, { headers: { ...headers, ...HEADERS }, signal, redirect: "manual" });
