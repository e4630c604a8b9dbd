import type { ReactNode } from "react";
import { ScrollView, StyleSheet } from "react-native";
import type { Shift } from "../../shop/drawer/shiftLog";
import { AppButton } from "../../ui/Button";
import { Foot } from "../../ui/Foot";
import { NoticeBand } from "../../ui/NoticeBand";
import { Panel } from "../../ui/Panel";
import { wideCenterSm } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { openRoute } from "../navigation";
import { LastShift } from "./LastShift";

/** While a shift is open no other can begin: here is the way to end it. */
export function RunningShift({ shift, review }: { shift: Shift | null; review: ReactNode }) {
  const { t } = useLang();
  return (
    <>
      <ScrollView contentContainerStyle={styles.content} keyboardShouldPersistTaps="handled">
        <Panel>
          <LastShift shift={shift} />
        </Panel>
        {review}
      </ScrollView>
      <NoticeBand isFlat text={t("shf_double_open")} />
      <Foot>
        <AppButton
          size="xl"
          isOnNavy
          title={`${t("end_close_btn")} ›`}
          onPress={() => openRoute("EndShift")}
        />
      </Foot>
    </>
  );
}

const styles = StyleSheet.create({ content: { ...wideCenterSm, gap: 12, padding: 12 } });
