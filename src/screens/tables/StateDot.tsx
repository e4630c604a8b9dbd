import { StyleSheet, View } from "react-native";
import type { TableState } from "../../shop/tables/tableStates";
import { STATE_LOOKS } from "./tableWords";

/** A dot in the colour of the table's state. The name of the state is always beside it. */
export function StateDot({ state }: { state: TableState }) {
  return <View style={[styles.dot, { backgroundColor: STATE_LOOKS[state].accent }]} />;
}

const styles = StyleSheet.create({ dot: { width: 10, height: 10, borderRadius: 5 } });
