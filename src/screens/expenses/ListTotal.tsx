import { View } from "react-native";
import { AppText } from "../../ui/AppText";
import { Money } from "../../ui/Money";
import { colors } from "../../ui/theme";

type ListTotalProps = { label: string; amount: number; note: string };

/** The total of a list, with a label above and a note below it. */
export function ListTotal({ label, amount, note }: ListTotalProps) {
  return (
    <View>
      <AppText size={15} color={colors.muted}>
        {label}
      </AppText>
      <Money amount={amount} weight="bold" size={30} color={colors.navy} />
      <AppText size={13} color={colors.muted}>
        {note}
      </AppText>
    </View>
  );
}
