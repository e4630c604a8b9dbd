/**
 * Blocks the second tap of a double tap if the first one has changed what is under the finger. When
 * a screen, a dialog or a page of a sheet opens or closes, the place of the last tap is covered for
 * a moment. Taps anywhere else still work.
 */

import { useLayoutEffect, useState } from "react";
import { type GestureResponderEvent, type PointerEvent, StyleSheet, View } from "react-native";
import { createListeners } from "../base/listeners";

/** How long a tap is blocked. It is longer than the pause in a slow double tap. */
const COVERED_MS = 450;

/** How far apart the two taps of a double tap can be. */
const REACH = 32;

type Place = { x: number; y: number };

let lastTap: Place | null = null;

const changes = createListeners();

/**
 * Blocks taps at the place of the last tap for a moment. Call it when the content there changes.
 */
export const blockLastTapPlace = changes.notify;

/**
 * Event handlers for the app's root view, which store the place of each tap. React Native also
 * sends the root the taps in dialogs above it.
 */
export const tapListeners = {
  onTouchStart: storeTapPlace,
  // Browsers send this event instead.
  onPointerDown: storeTapPlace,
};

function storeTapPlace({ nativeEvent }: GestureResponderEvent | PointerEvent): void {
  const { pageX: x, pageY: y } = nativeEvent;
  if (x !== undefined && y !== undefined) lastTap = { x, y };
}

/**
 * Blocks taps at the place of the last tap when the calling component is mounted or unmounted, and
 * when `shown` changes.
 */
export function useDoubleTapGuard(shown?: unknown): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: what is shown is what changes
  useLayoutEffect(() => {
    blockLastTapPlace();
    return blockLastTapPlace;
  }, [shown]);
}

/**
 * The invisible view that blocks the taps. Put it last in the root, and last in each window above
 * the root.
 */
export function DoubleTapGuard() {
  const [covered, setCovered] = useState<Place | null>(null);
  useLayoutEffect(() => changes.subscribe(() => setCovered(lastTap && { ...lastTap })), []);
  useLayoutEffect(() => {
    if (!covered) return;
    const timer = setTimeout(() => setCovered(null), COVERED_MS);
    return () => clearTimeout(timer);
  }, [covered]);
  if (!covered) return null;
  const place = { left: covered.x - REACH, top: covered.y - REACH };
  // Android would leave out a view without any visible style, so `collapsable` is false.
  return <View collapsable={false} style={[styles.cover, place]} />;
}

const styles = StyleSheet.create({
  cover: { position: "absolute", width: 2 * REACH, height: 2 * REACH },
});
