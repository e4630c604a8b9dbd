/**
 * A second tap on what has opened or closed something isn't meant for what stands there now. So whenever
 * a screen, a dialog or a page of a sheet comes or goes, the place of the last tap is covered for a moment;
 * anywhere else, quick fingers get what they want.
 */

import { useLayoutEffect, useState } from "react";
import { type GestureResponderEvent, type PointerEvent, StyleSheet, View } from "react-native";
import { createListeners } from "../base/listeners";

/** Longer than the pause in a slow double tap. */
const COVERED_MS = 450;

/** As far as a finger strays between two taps. */
const REACH = 32;

type Place = { x: number; y: number };

let lastTap: Place | null = null;

const changes = createListeners();

/** Called when something else stands under the finger. */
export const coverLastTap = changes.notify;

/** The root's view hears of all taps, also of those above it in a dialog. */
export const tapWatch = {
  onTouchStart: noteTap,
  // The browser's.
  onPointerDown: noteTap,
};

function noteTap({ nativeEvent }: GestureResponderEvent | PointerEvent): void {
  const { pageX: x, pageY: y } = nativeEvent;
  if (x !== undefined && y !== undefined) lastTap = { x, y };
}

/** For what comes, goes or makes way for something else. */
export function useTapCover(shown?: unknown): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: what is shown is what changes
  useLayoutEffect(() => {
    coverLastTap();
    return coverLastTap;
  }, [shown]);
}

/** Stands last in the root, and in whatever lies above that in a window of its own. */
export function TapCover() {
  const [covered, setCovered] = useState<Place | null>(null);
  useLayoutEffect(() => changes.subscribe(() => setCovered(lastTap && { ...lastTap })), []);
  useLayoutEffect(() => {
    if (!covered) return;
    const timer = setTimeout(() => setCovered(null), COVERED_MS);
    return () => clearTimeout(timer);
  }, [covered]);
  if (!covered) return null;
  const place = { left: covered.x - REACH, top: covered.y - REACH };
  // A view without a look of its own would be left out on Android.
  return <View collapsable={false} style={[styles.cover, place]} />;
}

const styles = StyleSheet.create({
  cover: { position: "absolute", width: 2 * REACH, height: 2 * REACH },
});
