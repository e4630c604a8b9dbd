/** An answer that can be read while it still arrives. */
type HttpStream = {
  ok: boolean;
  status: number;
  /** null where an answer can only be had as a whole. */
  body: ReadableStream<Uint8Array> | null;
  text: () => Promise<string>;
};

/** Sends a GET. Aborting it ends the request, and the reading of its answer too. */
export type OpenHttpStream = (
  url: string,
  options: { headers: Record<string, string>; signal: AbortSignal },
) => Promise<HttpStream>;
