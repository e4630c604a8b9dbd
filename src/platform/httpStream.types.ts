/** A response that can be read while it is still arriving. */
type HttpStream = {
  ok: boolean;
  status: number;
  headers: Headers;
  /** The response as a stream; null if the device can only read the response as a whole. */
  body: ReadableStream<Uint8Array> | null;
  text: () => Promise<string>;
};

/**
 * Sends a GET request. Aborting it also stops the reading of its response. Only browsers follow a
 * redirect. Elsewhere, the response is the redirect itself.
 */
export type OpenHttpStream = (
  url: string,
  options: { headers: Record<string, string>; signal: AbortSignal },
) => Promise<HttpStream>;
