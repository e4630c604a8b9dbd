/*
 * Draws a progress bar whose fill slides to a new percentage instead of jumping. A change of
 * `percent` starts an animation of a value that is kept across renders, and that value is mapped
 * to the fill's width. The accessibility value doesn't wait for the slide.
 */
import { useEffect, useRef } from "react";
import { Animated, StyleSheet, View } from "react-native";
import { colors, radius } from "../../ui/theme";

const SLIDE_MS = 300;

export function ProgressBar({ label, percent }: { label: string; percent: number }) {
  const shownPercent = useRef(new Animated.Value(0)).current;
  useEffect(() => {
    if (percent === 0) return;
    // The native driver can't animate a layout property such as the width, so this runs in
    // JavaScript.
    const slide = Animated.timing(shownPercent, {
      toValue: percent,
      duration: SLIDE_MS,
      useNativeDriver: false,
    });
    slide.start();
    // A new percentage stops the running slide, and the next one goes on from wherever the fill
    // stands.
    return () => slide.stop();
  }, [shownPercent, percent]);

  const width = shownPercent.interpolate({ inputRange: [0, 100], outputRange: ["0%", "100%"] });
  return (
    <View
      accessibilityRole="progressbar"
      aria-label={label}
      aria-valuenow={percent}
      aria-valuemin={0}
      aria-valuemax={100}
      style={styles.track}
    >
      <Animated.View style={[styles.bar, { width }]} />
    </View>
  );
}

const styles = StyleSheet.create({
  track: {
    height: 10,
    marginTop: 24,
    overflow: "hidden",
    borderRadius: radius.pill,
    backgroundColor: colors.line,
  },
  bar: { height: "100%", borderRadius: radius.pill, backgroundColor: colors.orange },
});
