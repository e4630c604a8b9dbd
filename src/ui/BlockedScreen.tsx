import { StyleSheet, View } from "react-native";
import { AppText } from "./AppText";
import { AppButton } from "./Button";
import type { Icon } from "./icons";
import { ScrollView } from "./scrolling";
import { colors, radius } from "./theme";

type Action = { title: string; onPress: () => void };

type BlockedScreenProps = {
  icon: Icon;
  /** Red means locked. Amber means that the user has to do something else first. */
  tone?: "red" | "amber";
  title: string;
  text: string;
  /** The button that leads on, for example to the screen on which a shift is opened. */
  action: Action;
  secondAction?: Action;
};

/** Shown in place of a screen that can't be used now: says why, and what to do about it. */
export function BlockedScreen(props: BlockedScreenProps) {
  const { icon: Sign, tone = "red", title, text, action, secondAction } = props;
  const isRed = tone === "red";
  return (
    <ScrollView contentContainerStyle={styles.ground}>
      <View style={styles.panel}>
        <View style={[styles.sign, { backgroundColor: isRed ? colors.paleRed : colors.paleAmber }]}>
          <Sign size={38} color={isRed ? colors.red : colors.amberDark} />
        </View>
        <AppText accessibilityRole="header" weight="bold" size={26} style={styles.title}>
          {title}
        </AppText>
        <AppText size={16} color={colors.muted} style={styles.text}>
          {text}
        </AppText>
        <AppButton size="xl" {...action} />
        {secondAction ? <AppButton variant="secondary" {...secondAction} /> : null}
      </View>
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  ground: { flexGrow: 1, alignItems: "center", justifyContent: "center", padding: 16 },
  panel: {
    width: "100%",
    maxWidth: 480,
    gap: 12,
    padding: 32,
    borderRadius: radius.xl,
    borderWidth: 1,
    borderColor: colors.line,
    backgroundColor: colors.card,
  },
  sign: {
    alignSelf: "center",
    alignItems: "center",
    justifyContent: "center",
    width: 80,
    height: 80,
    marginVertical: 8,
    borderRadius: 40,
  },
  title: { lineHeight: 32, textAlign: "center" },
  text: { marginBottom: 12, lineHeight: 24, textAlign: "center" },
});
