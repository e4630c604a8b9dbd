import { logIfItFails } from "../../base/failures";
import { retryDelayMs } from "../../base/retryDelay";
import { openHttpStream } from "../../platform/httpStream";
import { getTerminal } from "../../session/binding";
import { isViewOnlyTag } from "../../session/device/terminalTag";
import { getBaseUrl, getServerEnv } from "../../session/server";
import { getSessionToken, isLoggedIn } from "../../session/session";
import { endSessionAfterRefusal } from "../api/apiFetch";
import { getApiMode } from "../api/apiMode";
import { markBackendReachable } from "../api/backendReach";
import { followRedirects } from "../api/fetchFromServer";
import { toAsciiHeaders } from "../api/headers";
import { refreshTokens } from "../api/tokenRefresh";
import { CONN_DEAD_MS } from "./silenceDetector";
import { addFeedClient, removeFeedClient, type SseStatus, updateFeedStatus } from "./sseFeeds";
import { createSseReader, isSignOfLife, parseSseText, type SseEvent } from "./sseParser";

const DEFAULT_POLL_MS = 8000;
const MIN_POLL_MS = 2000;
const JITTER_MS = 500;
const MAX_SEEN_IDS = 1000;
/** How long to wait for an answer. Some networks accept a request and never answer it. */
const ANSWER_TIMEOUT_MS = 60_000;
/**
 * After a renewal, the token isn't renewed again for this long, unless a connection has worked
 * since. A token that is refused right after its renewal hasn't expired, so another renewal
 * wouldn't help.
 */
const RENEWAL_PAUSE_MS = 600_000;

export type SseClientOptions = {
  onMessage?: (event: SseEvent) => void;
  onStatus?: (status: SseStatus) => void;
  /**
   * The pause between two requests, in milliseconds. Only used if the device can't read an answer
   * before the answer is complete.
   */
  pollMs?: number;
  headers?: Record<string, string>;
  feedId?: string;
};

/** Whether the device uses a merchant's own server. No other server has event streams. */
export function isSseConfigured(): boolean {
  return getApiMode() === "real" && getServerEnv() === "custom" && getBaseUrl().trim() !== "";
}

/**
 * Keeps a connection to one event stream of the backend. After a failure it connects again, without
 * a limit, and continues after the last event that it has received. If the device doesn't use a
 * merchant's own server, it stays offline.
 */
export class SseClient {
  private status: SseStatus = "offline";
  private running = false;
  /** How many connections have failed or ended since one was last opened. */
  private retry = 0;
  private timer: ReturnType<typeof setTimeout> | undefined;
  private request: AbortController | undefined;
  private lastEventId = "";
  private renewedAt = 0;
  /**
   * Whether the backend sends empty events during pauses. If it does, 90 seconds without any data
   * mean that the connection is lost.
   */
  private hasLifeSigns = false;
  private readonly seen = new Set<string>();
  private readonly pollMs: number;

  constructor(
    /**
     * The address without the access token. The client adds the token to each request, and never
     * stores it.
     */
    private readonly url: string,
    private readonly options: SseClientOptions = {},
  ) {
    this.pollMs = Math.max(MIN_POLL_MS, Math.trunc(options.pollMs ?? 0) || DEFAULT_POLL_MS);
  }

  getStatus(): SseStatus {
    return this.status;
  }

  getLastEventId(): string {
    return this.lastEventId;
  }

  getFeedId(): string {
    return this.options.feedId ?? "";
  }

  start(): void {
    if (this.running) return;
    this.running = true;
    this.retry = 0;
    this.setStatus("connecting");
    addFeedClient(this);
    void this.connect();
  }

  /** Closes the connection. The status stays as it is, and `onStatus` isn't called. */
  stop(): void {
    this.running = false;
    clearTimeout(this.timer);
    this.timer = undefined;
    this.request?.abort();
    this.request = undefined;
    removeFeedClient(this);
  }

  private setStatus(status: SseStatus): void {
    if (status === this.status) return;
    this.status = status;
    logIfItFails("report the state of a live channel", () => this.options.onStatus?.(status));
    updateFeedStatus(this);
  }

  private async connect(): Promise<void> {
    if (!this.running) return;
    if (this.url === "" || !isSseConfigured()) {
      this.setStatus("offline");
      return;
    }
    const request = new AbortController();
    this.request = request;
    const connection = watchForSilence(request);
    const next = await this.read(connection).catch(() => "retry" as const);
    connection.allowSilence(null);
    // The client was stopped meanwhile, and perhaps started again.
    if (this.request !== request) return;
    // Closes the connection if its answer hasn't been read to the end.
    request.abort();
    if (next === "retry") this.scheduleRetry();
    else this.schedule(this.pollMs, () => this.connect());
  }

  /**
   * Opens the stream and delivers its events until it ends. Then returns how to go on: "retry"
   * connects again as after a failure, "poll" sends the request again after `pollMs`.
   */
  private async read(connection: Connection): Promise<"retry" | "poll"> {
    const { signal, allowSilence } = connection;
    allowSilence(ANSWER_TIMEOUT_MS);
    const token = getSessionToken();
    const answer = await followRedirects(withToken(this.url, token), "GET", (url) =>
      openHttpStream(url, { headers: this.headers(), signal }),
    );
    if (signal.aborted) return "retry";
    if (!answer.ok) {
      if (answer.status === 401) await this.renew(token);
      return "retry";
    }
    this.retry = 0;
    this.renewedAt = 0;
    markBackendReachable();
    this.setStatus("online");
    if (answer.body) {
      await this.readStream(answer.body, connection);
      return "retry";
    }
    this.deliver(parseSseText(await answer.text()), signal);
    return "poll";
  }

  private async readStream(
    body: ReadableStream<Uint8Array>,
    { signal, allowSilence }: Connection,
  ): Promise<void> {
    const reader = body.getReader();
    const readEvents = createSseReader();
    try {
      while (!signal.aborted) {
        allowSilence(this.hasLifeSigns ? CONN_DEAD_MS : null);
        const { done, value } = await reader.read();
        if (done) return;
        const events = readEvents(value);
        this.hasLifeSigns ||= events.some(isSignOfLife);
        this.deliver(events, signal);
      }
    } finally {
      reader.releaseLock();
    }
  }

  private headers(): Record<string, string> {
    const { terminalCode, branchId } = getTerminal();
    return toAsciiHeaders({
      Accept: "text/event-stream",
      ...(terminalCode && { "X-Terminal-Code": terminalCode }),
      ...(branchId && { "X-Branch-Id": branchId }),
      ...this.options.headers,
      ...(this.lastEventId && { "Last-Event-ID": this.lastEventId }),
    });
  }

  /**
   * Renews the access token that the backend has refused. Customer displays and queue boards need
   * this, because they may send no other request for hours that would renew it.
   */
  private async renew(refusedToken: string): Promise<void> {
    const isReplaced = refusedToken !== getSessionToken();
    if (isReplaced || Date.now() - this.renewedAt < RENEWAL_PAUSE_MS) return;
    const renewal = await refreshTokens();
    if (renewal === "renewed") this.renewedAt = Date.now();
    else if (
      renewal === "refused" &&
      refusedToken === "" &&
      isViewOnlyTag(getTerminal().tag ?? "") &&
      isLoggedIn()
    ) {
      // This device has no token and can't get one. It may send no other request that would end the
      // session, so the screen could show old data for ever.
      endSessionAfterRefusal({ path: this.url, status: 401, errorCode: "" });
    }
  }

  private deliver(events: SseEvent[], signal: AbortSignal): void {
    for (const event of events) {
      if (signal.aborted) return;
      if (this.remember(event))
        logIfItFails("process a live message", () => this.options.onMessage?.(event));
    }
  }

  /**
   * Records that an event is delivered. Returns false if an event with this id was delivered
   * before.
   */
  private remember({ id }: SseEvent): boolean {
    if (id === "") return true;
    this.lastEventId = id;
    if (this.seen.has(id)) return false;
    this.seen.add(id);
    if (this.seen.size > MAX_SEEN_IDS) this.seen.clear();
    return true;
  }

  private scheduleRetry(): void {
    this.retry += 1;
    this.schedule(retryDelayMs(this.retry) + Math.floor(Math.random() * JITTER_MS), () => {
      this.setStatus("connecting");
      return this.connect();
    });
    // This comes last, because the listener may stop the client.
    this.setStatus("offline");
  }

  private schedule(delayMs: number, connect: () => Promise<void>): void {
    if (!this.running) return;
    this.timer = setTimeout(() => {
      this.timer = undefined;
      void connect();
    }, delayMs);
  }
}

type Connection = {
  signal: AbortSignal;
  /**
   * Closes the connection if no data arrive within this time from now on. null removes the limit.
   */
  allowSilence: (ms: number | null) => void;
};

function watchForSilence(request: AbortController): Connection {
  let timer: ReturnType<typeof setTimeout> | undefined;
  return {
    signal: request.signal,
    allowSilence: (ms) => {
      clearTimeout(timer);
      timer = ms === null ? undefined : setTimeout(() => request.abort(), ms);
    },
  };
}

function withToken(url: string, token: string): string {
  if (token === "") return url;
  return `${url}${url.includes("?") ? "&" : "?"}token=${encodeURIComponent(token)}`;
}
