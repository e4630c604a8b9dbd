import type { ReactNode } from "react";
import { StyleSheet } from "react-native";
import type { Shift } from "../../shop/drawer/shiftLog";
import { AppButton } from "../../ui/Button";
import { Foot } from "../../ui/Foot";
import { NoticeBand } from "../../ui/NoticeBand";
import { Panel } from "../../ui/Panel";
import { ScrollView } from "../../ui/scrolling";
import { wideCenterSm } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { openRoute } from "../navigation";
import { LastShift } from "./LastShift";

/**
 * Shown while a shift is open. Another shift can only begin after this one, so the panel has a
 * button that leads to closing it.
 */
export function OpenShiftPanel({ shift, review }: { shift: Shift | null; review: ReactNode }) {
  const { t } = useLang();
  return (
    <>
      <ScrollView contentContainerStyle={styles.content}>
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
