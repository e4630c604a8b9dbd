/** Keeps the live channels (websockets) to the backend open while a user is signed in. */

import { logApp } from "../../base/appLog";
import { tr } from "../../base/i18n/lookup";
import { callListener, createListeners, type Unsubscribe } from "../../base/listeners";
import { appState } from "../../platform/appState";
import { apiUrl, getBaseUrl, getWsUrl, noteReconnect } from "../../session/server";
import { getApiMode } from "../api/apiMode";
import { isBackendReachable } from "../api/backendReach";
import { type ChannelDevice, createChannel } from "./channel";
import { deliverMessage } from "./messages";
import { isNetworkUp } from "./online";
import { cancelReconnectTaskRetry, runReconnectTasks } from "./runReconnectTasks";
import { openWebSocket } from "./socketConnection";

const statusListeners = createListeners<[isConnected: boolean]>();
const idleListeners = createListeners<[isIdle: boolean]>();

const device: ChannelDevice = {
  openSocket: openWebSocket,
  hasBackend: () => getApiMode() === "real",
  isActive: appState.isActive,
  isNetworkUp,
  random: Math.random,
};

const channels = [getWsUrl, getSelfOrderUrl].map((getUrl) =>
  createChannel(
    {
      getUrl,
      onMessage: deliverMessage,
      onStatus: notifyStatus,
      onIdle: notifyIdle,
      onReconnect: () => {
        noteReconnect();
        void runReconnectTasks();
      },
    },
    device,
  ),
);

function getSelfOrderUrl(): string {
  return getBaseUrl() && apiUrl("wss-self-order").replace(/^http/i, "ws");
}

let unsubscribeAppState: Unsubscribe | undefined;

/** Opens the live channels. A channel that is open, or will try again soon, stays as it is. */
export function startRealtime(): void {
  unsubscribeAppState ??= appState.subscribe((isActive) => {
    if (isActive) for (const channel of channels) channel.revive();
  });
  for (const channel of channels) channel.start();
  notifyIdle();
}

export function stopRealtime(): void {
  unsubscribeAppState?.();
  unsubscribeAppState = undefined;
  cancelReconnectTaskRetry();
  for (const channel of channels) channel.stop();
  notifyStatus();
  notifyIdle();
}

/** Whether at least one channel is open. */
export function getWsConnected(): boolean {
  return channels.some((channel) => channel.isOpen());
}

/**
 * Whether the backend can be reached: a channel is open, or the last request got a usable answer
 * and no channel has failed. After a sign-in, the channels take a moment to open.
 */
export function isBackendConnected(): boolean {
  return (
    getWsConnected() || (isBackendReachable() && !channels.some((channel) => channel.hasFailed()))
  );
}

export const subscribeWsStatus = statusListeners.subscribe;

/**
 * Whether a channel has given up after many failed tries: it now tries only once or twice a minute.
 * What is shown may then be out of date.
 */
export function isRealtimeIdle(): boolean {
  return channels.some((channel) => channel.hasGivenUp());
}

/**
 * Calls the listener with whether a channel has given up: now, and each time that this may have
 * changed.
 */
export function subscribeRealtimeIdle(listener: (isIdle: boolean) => void): Unsubscribe {
  const unsubscribe = idleListeners.subscribe(listener);
  callListener(listener, isRealtimeIdle());
  return unsubscribe;
}

function notifyStatus(): void {
  statusListeners.notify(getWsConnected());
}

let wasIdle = false;

function notifyIdle(): void {
  const isIdle = isRealtimeIdle();
  if (isIdle && !wasIdle) void logApp("WARN", "live", tr("disp_offline_banner"));
  wasIdle = isIdle;
  idleListeners.notify(isIdle);
}
