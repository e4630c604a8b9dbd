import type { ReactNode } from "react";
import {
  KeyboardAvoidingView,
  ScrollView,
  StyleSheet,
  useWindowDimensions,
  View,
} from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { AppText } from "../../ui/AppText";
import type { Icon } from "../../ui/icons";
import { ScreenRoot } from "../../ui/ScreenRoot";
import { colors, radius, TABLET_BP, wideCenterSm } from "../../ui/theme";
import { BackArrow } from "../BackArrow";

type SetupStepProps = {
  /** Branch, terminal, PIN. */
  step: 1 | 2 | 3;
  title: string;
  lead: string;
  icon: Icon;
  /** Stays in sight while the rest scrolls. */
  footer?: ReactNode;
  children: ReactNode;
};

/** One step on the way from a new device to a terminal. */
export function SetupStep({ step, title, lead, icon, footer, children }: SetupStepProps) {
  const Picture = icon;
  const { bottom } = useSafeAreaInsets();
  const wide = useWindowDimensions().width >= TABLET_BP;
  const column = [styles.column, wide && wideCenterSm];
  return (
    <ScreenRoot style={styles.screen}>
      <KeyboardAvoidingView behavior="padding" style={styles.fill}>
        <TopRow step={step} style={column} />
        <ScrollView
          style={styles.fill}
          contentContainerStyle={[column, { paddingBottom: footer ? 8 : bottom + 24 }]}
          keyboardShouldPersistTaps="handled"
        >
          <View style={styles.title}>
            <AppText accessibilityRole="header" weight="bold" size={wide ? 30 : 26}>
              {title}
            </AppText>
            <Picture color={colors.orange} size={wide ? 30 : 26} />
          </View>
          <AppText size={15} color={colors.muted} style={styles.lead}>
            {lead}
          </AppText>
          {children}
        </ScrollView>
        {footer ? <View style={[column, { paddingBottom: bottom + 16 }]}>{footer}</View> : null}
      </KeyboardAvoidingView>
    </ScreenRoot>
  );
}

function TopRow({ step, style }: { step: number; style: object }) {
  return (
    <View style={[style, styles.top]}>
      <BackArrow />
      <View aria-hidden style={styles.progress}>
        {[1, 2, 3].map((each) => (
          <View
            key={each}
            style={[styles.dot, each <= step && styles.reached, each === step && styles.current]}
          />
        ))}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { backgroundColor: colors.bg },
  fill: { flex: 1 },
  column: { paddingHorizontal: 20 },
  top: {
    height: 56,
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
  },
  progress: { flexDirection: "row", gap: 6 },
  dot: { width: 8, height: 8, borderRadius: radius.pill, backgroundColor: colors.stroke },
  reached: { backgroundColor: colors.orange },
  current: { width: 24 },
  title: { flexDirection: "row", alignItems: "center", gap: 10 },
  lead: { marginTop: 6, lineHeight: 22 },
});
