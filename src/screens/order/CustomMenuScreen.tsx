import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { DEFAULT_KITCHEN_STATIONS, loadKitchenStations } from "../../shop/printing/kitchenStations";
import { Screen } from "../../ui/Screen";
import { ScrollView } from "../../ui/scrolling";
import { useIsWide, wideCenterLg } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { useRequest } from "../../ui/useRequest";
import { goBack, openRoute, useRouteParams } from "../navigation";
import { CustomItemForm } from "./CustomItemForm";
import { KitchenNotePanel } from "./KitchenNotePanel";
import { useCustomItem } from "./useCustomItem";

/**
 * Adds an item that isn't on the menu to the order, or a kitchen note to a dish that is already on
 * the order.
 */
export function CustomMenuScreen() {
  const { t } = useLang();
  const wide = useIsWide();
  const params = useRouteParams<"CustomMenu">();
  const [storedStations] = useRequest(loadKitchenStations);
  const stations = storedStations ?? DEFAULT_KITCHEN_STATIONS;
  const [chosen, setChosen] = useState(DEFAULT_KITCHEN_STATIONS[0] ?? "");
  const station = stations.includes(chosen) ? chosen : (stations[0] ?? "");
  const [note, setNote] = useState("");
  const id = params?.itemId || params?.id || "";
  // If the screen was opened without a dish, the note is for the custom item.
  const item = useCustomItem(station, id ? "" : note);
  const name = params?.itemName || params?.name || item.name;
  const saveNotes = () => openRoute("Cashier", { itemNote: { id, note } });
  return (
    <Screen title={t("customMenuTitle")} onBack={goBack}>
      <ScrollView contentContainerStyle={styles.content}>
        <View style={[styles.halves, wide && [styles.sideBySide, wideCenterLg]]}>
          <View style={wide && styles.half}>
            <CustomItemForm
              item={item}
              stations={stations}
              station={station}
              onStation={setChosen}
            />
          </View>
          <View style={wide && styles.half}>
            <KitchenNotePanel
              name={name}
              qty={id ? 1 : item.qty}
              station={station}
              note={note}
              onNote={setNote}
              warning={id ? "" : item.warning}
              onSave={id ? saveNotes : item.addToOrder}
            />
          </View>
        </View>
      </ScrollView>
    </Screen>
  );
}

const styles = StyleSheet.create({
  content: { padding: 12 },
  halves: { gap: 12 },
  sideBySide: { flexDirection: "row", alignItems: "flex-start" },
  half: { flex: 1 },
});
