/**
 * Blocks the second tap of a double tap if the first one has changed what is under the finger. When
 * a screen, a dialog or a page of a sheet opens or closes, the place of the last tap is covered for
 * a moment. Taps anywhere else still work.
 */

import { useLayoutEffect, useState } from "react";
import { type GestureResponderEvent, type PointerEvent, StyleSheet, View } from "react-native";
import { createListeners } from "../base/listeners";

/** How long a tap is blocked. It is longer than the pause in a slow double tap. */
const BLOCK_MS = 450;

/** How far apart the two taps of a double tap can be. */
const MAX_DISTANCE = 32;

type TapPlace = { x: number; y: number };

let lastTap: TapPlace | null = null;

const blockRequests = createListeners();

/**
 * Blocks taps at the place of the last tap for a moment. Call it when the content there changes.
 */
export const blockLastTapPlace = blockRequests.notify;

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
  const [blockedPlace, setBlockedPlace] = useState<TapPlace | null>(null);
  useLayoutEffect(
    () => blockRequests.subscribe(() => setBlockedPlace(lastTap && { ...lastTap })),
    [],
  );
  useLayoutEffect(() => {
    if (!blockedPlace) return;
    const timer = setTimeout(() => setBlockedPlace(null), BLOCK_MS);
    return () => clearTimeout(timer);
  }, [blockedPlace]);
  if (!blockedPlace) return null;
  const position = { left: blockedPlace.x - MAX_DISTANCE, top: blockedPlace.y - MAX_DISTANCE };
  // Android would leave out a view without any visible style, so `collapsable` is false.
  return <View collapsable={false} style={[styles.cover, position]} />;
}

const styles = StyleSheet.create({
  cover: { position: "absolute", width: 2 * MAX_DISTANCE, height: 2 * MAX_DISTANCE },
});
