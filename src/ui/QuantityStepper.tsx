import { StyleSheet, TouchableOpacity, View } from "react-native";
import { AppText } from "./AppText";
import { type Icon, Minus, Plus } from "./icons";
import { colors, radius } from "./theme";
import { useOwnFingers } from "./useOwnFingers";
import { LONG_PRESS_MS, useRepeatedPress } from "./useRepeatedPress";

type QuantityStepperProps = {
  /** The name of what is counted, for screen readers. */
  label: string;
  /** null while the quantity is unknown. Then a dash is shown. */
  quantity: number | null;
  onLess: () => void;
  onMore: () => void;
  lessDisabled?: boolean;
  moreDisabled?: boolean;
  large?: boolean;
  /** For a coloured background: the stepper is white instead of grey. */
  isOnColour?: boolean;
};

/** A quantity between a minus and a plus button. Holding a button down repeats it. */
export function QuantityStepper(props: QuantityStepperProps) {
  const { label, quantity, onLess, onMore, large, isOnColour } = props;
  return (
    <View style={[styles.stepper, large && styles.large, isOnColour && styles.white]}>
      <StepButton
        icon={Minus}
        label={`${label} −`}
        disabled={props.lessDisabled}
        onPress={onLess}
      />
      <AppText
        weight="bold"
        size={large ? 20 : 19}
        allowFontScaling={false}
        color={colors.navyDark}
        style={styles.quantity}
      >
        {quantity ?? "–"}
      </AppText>
      <StepButton icon={Plus} label={`${label} +`} disabled={props.moreDisabled} onPress={onMore} />
    </View>
  );
}

type StepButtonProps = { icon: Icon; label: string; disabled?: boolean; onPress: () => void };

function StepButton({ icon: Sign, label, disabled = false, onPress }: StepButtonProps) {
  const pressHandlers = useRepeatedPress(onPress, disabled);
  return (
    <TouchableOpacity
      accessibilityRole="button"
      accessibilityLabel={label}
      aria-disabled={disabled}
      disabled={disabled}
      {...useOwnFingers(onPress)}
      delayLongPress={LONG_PRESS_MS}
      onLongPress={pressHandlers.begin}
      onPressOut={pressHandlers.end}
      style={styles.step}
    >
      <Sign size={20} color={disabled ? colors.faint : colors.navyDark} />
    </TouchableOpacity>
  );
}

const styles = StyleSheet.create({
  stepper: {
    flexDirection: "row",
    alignItems: "center",
    width: 118,
    height: 44,
    borderRadius: radius.lg,
    backgroundColor: colors.bg,
  },
  large: { width: 132, height: 48 },
  white: { backgroundColor: colors.card },
  step: { width: 44, alignSelf: "stretch", alignItems: "center", justifyContent: "center" },
  quantity: { flex: 1, textAlign: "center" },
});
