import { fetch } from "expo/fetch";
import type { OpenHttpStream } from "./httpStream.types";

const HEADERS = {
  // Android would keep the stream on its disk, and with it the address, which has the session's token in it.
  "Cache-Control": "no-store",
  // Expo would ask for Brotli, which it unpacks some kilobytes at a time: events would come late.
  "Accept-Encoding": "identity",
};

// React Native's own fetch waits for the end of an answer.
export const openHttpStream: OpenHttpStream = (url, { headers, signal }) =>
  fetch(url, { headers: { ...headers, ...HEADERS }, signal });
