import { fetch } from "expo/fetch";
import type { OpenHttpStream } from "./httpStream.types";

// React Native's own fetch waits for the end of an answer.
export const openHttpStream: OpenHttpStream = (url, options) => fetch(url, options);
