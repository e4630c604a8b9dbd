import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { LanguageSwitch } from "../../ui/LanguageSwitch";
import { Screen } from "../../ui/Screen";
import { ScrollView } from "../../ui/scrolling";
import { colors, radius, wideCenterSm } from "../../ui/theme";
import { canGoBack, goBack } from "../navigation";

type BindingStepScreenProps = {
  /** 1: choose the branch. 2: choose the terminal. 3: type its PIN. */
  step: 1 | 2 | 3;
  title: string;
  lead: string;
  /** Stays visible while the rest scrolls. */
  footer?: ReactNode;
  children: ReactNode;
};

/** The layout of the steps in which the user binds this device to a terminal. */
export function BindingStepScreen({ step, title, lead, footer, children }: BindingStepScreenProps) {
  return (
    <Screen
      title={title}
      onBack={canGoBack() ? goBack : undefined}
      right={<Progress step={step} />}
    >
      <ScrollView
        style={styles.fill}
        contentContainerStyle={[styles.column, { paddingBottom: footer ? 8 : 24 }]}
      >
        <View style={styles.top}>
          <AppText size={15} color={colors.muted} style={styles.lead}>
            {lead}
          </AppText>
          <LanguageSwitch />
        </View>
        {children}
      </ScrollView>
      {footer ? <View style={[styles.column, { paddingBottom: 16 }]}>{footer}</View> : null}
    </Screen>
  );
}

function Progress({ step }: { step: number }) {
  return (
    <View aria-hidden style={styles.progress}>
      {[1, 2, 3].map((each) => (
        <View
          key={each}
          style={[styles.dot, each <= step && styles.reached, each === step && styles.current]}
        />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  column: { ...wideCenterSm, paddingHorizontal: 20 },
  top: { flexDirection: "row", alignItems: "center", gap: 16, marginTop: 20 },
  lead: { flex: 1, lineHeight: 22 },
  progress: { flexDirection: "row", gap: 6 },
  dot: { width: 8, height: 8, borderRadius: radius.pill, backgroundColor: `${colors.navyTint}66` },
  reached: { backgroundColor: colors.orange },
  current: { width: 24 },
});
