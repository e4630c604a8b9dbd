import type { ReactNode } from "react";
import { StyleSheet, TouchableOpacity, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { AppText } from "./AppText";
import { BackChevron } from "./BackChevron";
import { colors, useIsWide } from "./theme";

export type ScreenHeaderProps = {
  title: string;
  onBack?: () => void;
  /** Stands in place of the arrow. */
  backLabel?: string;
  /** Stands in place of the back button. */
  left?: ReactNode;
  right?: ReactNode;
  sub?: string;
  titleSize?: number;
  subSize?: number;
};

/** The navy bar on top of the working screens. */
export function ScreenHeader(props: ScreenHeaderProps) {
  const { title, onBack, backLabel, left, right, sub, titleSize, subSize } = props;
  const { top } = useSafeAreaInsets();
  const wide = useIsWide();
  const slot = [styles.slot, wide && styles.slotWide];
  return (
    <View style={[styles.bar, wide && styles.barWide, { paddingTop: top + 12 }]}>
      <View style={slot}>
        {left ?? (onBack ? <BackButton onPress={onBack} label={backLabel} /> : null)}
      </View>
      <View style={styles.centre}>
        <AppText
          accessibilityRole="header"
          weight="bold"
          size={titleSize ?? (wide ? 18 : 16)}
          color={colors.white}
          numberOfLines={1}
          style={styles.centred}
        >
          {title}
        </AppText>
        {sub ? (
          <AppText
            size={subSize ?? (wide ? 13 : 12)}
            color={colors.navyTint}
            numberOfLines={1}
            style={[styles.centred, styles.sub]}
          >
            {sub}
          </AppText>
        ) : null}
      </View>
      <View style={[slot, styles.end]}>{right}</View>
    </View>
  );
}

function BackButton({ onPress, label }: { onPress: () => void; label?: string }) {
  const wide = useIsWide();
  return (
    <TouchableOpacity
      accessibilityRole="button"
      accessibilityLabel="Kembali"
      hitSlop={wide ? 16 : 12}
      onPress={onPress}
      style={styles.back}
    >
      {label === undefined ? (
        <BackChevron size={wide ? 26 : 24} color={colors.white} />
      ) : (
        <AppText weight="medium" size={28} color={colors.white} style={styles.backLabel}>
          {label}
        </AppText>
      )}
    </TouchableOpacity>
  );
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: "row",
    alignItems: "center",
    minHeight: 56,
    paddingBottom: 12,
    paddingHorizontal: 12,
    backgroundColor: colors.navy,
  },
  barWide: { minHeight: 64, paddingBottom: 14, paddingHorizontal: 20 },
  slot: { minWidth: 70, justifyContent: "center" },
  slotWide: { minWidth: 96, minHeight: 48 },
  end: { alignItems: "flex-end" },
  centre: { flex: 1 },
  centred: { textAlign: "center" },
  sub: { marginTop: 2 },
  back: { width: 44, height: 44, justifyContent: "center" },
  backLabel: { lineHeight: 32, paddingRight: 16 },
});
