import { fetch } from "expo/fetch";
import type { OpenHttpStream } from "./httpStream.types";

// React Native's own fetch waits for the end of an answer. Without "no-store" Android would keep the
// stream on its disk, and with it the address, which has the session's token in it.
export const openHttpStream: OpenHttpStream = (url, { headers, signal }) =>
  fetch(url, { headers: { ...headers, "Cache-Control": "no-store" }, signal });
