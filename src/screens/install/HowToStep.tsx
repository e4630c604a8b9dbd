/*
 * Lays out one step of an illustrated guide: a drawn page with a play sign over it, and the
 * numbered instructions below it or, in a wide window, beside it. The whole picture is the button,
 * so a tap anywhere on it calls `onPlay`.
 */
import type { ReactNode } from "react";
import { StyleSheet, TouchableOpacity, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { colors, radius, useIsWide } from "../../ui/theme";
import { BackOfficePage, type PageNumber } from "./art/BackOfficePage";
import { StepNumber } from "./NumberedSteps";

type HowToStepProps = {
  /**
   * Chooses the drawing and fills the badge. It also completes the button's spoken label, which
   * would otherwise be the same for each step. Steps above 1 get a dividing line on top.
   */
  number: PageNumber;
  /** For screen readers. */
  label: string;
  onPlay: () => void;
  children: ReactNode;
};

/**
 * The character after the triangle asks for its plain text form. As an emoji it could ignore the
 * white text colour.
 */
export function HowToStep({ number, label, onPlay, children }: HowToStepProps) {
  const wide = useIsWide();
  return (
    <View style={[styles.step, wide && styles.stepWide, number > 1 && styles.divided]}>
      <TouchableOpacity
        accessibilityRole="button"
        accessibilityLabel={`${label} ${number}`}
        activeOpacity={0.8}
        onPress={onPlay}
        style={[styles.picture, wide && styles.pictureWide]}
      >
        <BackOfficePage number={number} />
        <View style={styles.playArea}>
          <View style={[styles.play, wide && styles.playWide]}>
            <AppText size={wide ? 22 : 18} color={colors.white} style={styles.playGlyph}>
              {"▶\uFE0E"}
            </AppText>
          </View>
        </View>
      </TouchableOpacity>
      <View style={[styles.texts, wide && styles.textsWide]}>
        <StepNumber number={number} />
        <View style={styles.body}>{children}</View>
      </View>
    </View>
  );
}

/**
 * The picture's height follows from its width: 208 wide gives 208 / 1.6 = 130 high. `overflow`
 * clips the drawing to the rounded corners, and the play area is stretched over the picture by its
 * four zero offsets.
 */
const styles = StyleSheet.create({
  step: { gap: 14, paddingVertical: 20 },
  stepWide: { flexDirection: "row", alignItems: "center", gap: 20 },
  divided: { borderTopWidth: 1, borderColor: colors.stroke },
  picture: { aspectRatio: 1.6, overflow: "hidden", borderRadius: radius.lg },
  pictureWide: { width: 208 },
  playArea: {
    position: "absolute",
    top: 0,
    right: 0,
    bottom: 0,
    left: 0,
    alignItems: "center",
    justifyContent: "center",
  },
  play: {
    width: 44,
    height: 44,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: radius.pill,
    backgroundColor: "rgba(16, 24, 69, 0.72)",
  },
  playWide: { width: 52, height: 52 },
  playGlyph: { marginLeft: 4 },
  texts: { flexDirection: "row", gap: 12 },
  textsWide: { flex: 1 },
  body: { flex: 1, gap: 6 },
});
