import { StyleSheet, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { Money } from "../../ui/Money";
import { Panel } from "../../ui/Panel";
import { QuantityStepper } from "../../ui/QuantityStepper";
import { colors, useIsWide } from "../../ui/theme";
import type { DishVoidState } from "./useDishVoid";

/** Lists the dishes of a sale. The cashier chooses how many pieces of each are voided. */
export function VoidDishesPicker({ dishes, choose }: Pick<DishVoidState, "dishes" | "choose">) {
  const wide = useIsWide();
  return (
    <Panel style={styles.panel}>
      {dishes.map(({ id, name, qty, worth, chosen }, index) => (
        <View
          key={id}
          style={[
            styles.row,
            wide && styles.wide,
            index > 0 && styles.line,
            chosen > 0 && styles.chosen,
          ]}
        >
          <View style={styles.words}>
            <AppText weight="semibold" size={wide ? 17 : 16} style={styles.name}>
              {`${qty}x ${name}`}
            </AppText>
            <Money amount={worth} color={colors.muted} />
          </View>
          <QuantityStepper
            large
            isOnColour={chosen > 0}
            label={name}
            quantity={chosen}
            lessDisabled={chosen === 0}
            onLess={() => choose(id, Math.max(0, chosen - 1))}
            onMore={() => choose(id, Math.min(qty, chosen + 1))}
          />
        </View>
      ))}
    </Panel>
  );
}

const styles = StyleSheet.create({
  panel: { gap: 0, padding: 0, overflow: "hidden" },
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: 64,
    paddingVertical: 8,
    paddingLeft: 16,
    paddingRight: 12,
  },
  wide: { minHeight: 72 },
  line: { borderTopWidth: 1, borderColor: colors.line },
  chosen: { backgroundColor: colors.paleBlue },
  words: { flex: 1, gap: 2 },
  name: { lineHeight: 21 },
});
