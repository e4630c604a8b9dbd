import { StyleSheet, View } from "react-native";
import type { TableState } from "../../shop/tables/tableStates";
import { TABLE_STATE_LOOKS } from "./tableTexts";

/** A dot in the colour of the table's state. The name of the state is always beside it. */
export function TableStateDot({ state }: { state: TableState }) {
  return <View style={[styles.dot, { backgroundColor: TABLE_STATE_LOOKS[state].accent }]} />;
}

const styles = StyleSheet.create({ dot: { width: 10, height: 10, borderRadius: 5 } });
