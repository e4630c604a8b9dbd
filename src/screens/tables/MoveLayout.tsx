import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { Foot } from "../../ui/Foot";
import { MoneyText } from "../../ui/Money";
import { NoticeBand } from "../../ui/NoticeBand";
import { Screen } from "../../ui/Screen";
import { ScreenWithSideColumn, ScrollColumn } from "../../ui/ScreenWithSideColumn";
import { TextLink } from "../../ui/TextLink";
import { colors, useHasSideColumn } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { withoutArrow } from "../../ui/withoutArrow";
import { goBack, openRoute } from "../navigation";

type MoveLayoutProps = {
  title: string;
  /** The part that chooses what is moved, and from which table. */
  from: ReactNode;
  /** The part that chooses the new table. */
  to: ReactNode;
  /** The message about the last move; empty if none is shown. */
  done: string;
  /** Why nothing can be moved, or why the last try has failed; empty if there is no problem. */
  warning: string;
  /** Says what the button will move. */
  summary?: string;
  action: string;
  disabled?: boolean;
  /**
   * True during the move. The links to other screens are then disabled, because the bill on the
   * cashier screen still has the moved dishes.
   */
  isMoving: boolean;
  onMove: () => void;
  onCashier: () => void;
};

/**
 * The layout of the screens that move tables and dishes. In wide windows, the new table is chosen
 * in a side column.
 */
export function MoveLayout(props: MoveLayoutProps) {
  const { title, from, to, done, warning, summary, action, disabled, isMoving } = props;
  const { onMove, onCashier } = props;
  const { t } = useLang();
  const hasSideColumn = useHasSideColumn();
  const openTableMap = () => openRoute("Tables");
  const renderLowButton = (text: string, onPress: () => void) => (
    <AppButton
      variant="onNavy"
      fullWidth={false}
      isOnNavy
      disabled={isMoving}
      title={withoutArrow(text)}
      onPress={onPress}
      style={styles.low}
    />
  );
  const renderLink = (text: string, onPress: () => void) => (
    <TextLink title={text} color={colors.blueDark} disabled={isMoving} onPress={onPress} />
  );
  const foot = (
    <>
      {done ? <NoticeBand isFlat tone="green" text={done} /> : null}
      {warning ? <NoticeBand isFlat tone="red" text={warning} /> : null}
      <Foot>
        {summary === undefined ? null : (
          <View style={styles.summary}>
            <AppText color={colors.navyTint}>{t("mov_summary")}</AppText>
            <MoneyText text={summary} weight="semibold" size={17} color={colors.white} />
          </View>
        )}
        {hasSideColumn ? (
          <View style={styles.row}>
            {renderLowButton(t("mov_view_layout"), openTableMap)}
            {renderLowButton(t("mov_open_cashier"), onCashier)}
          </View>
        ) : null}
        <AppButton
          isOnNavy
          size="xl"
          title={`${action} ›`}
          disabled={disabled || isMoving}
          onPress={onMove}
        />
      </Foot>
    </>
  );
  return (
    <Screen title={title} onBack={goBack}>
      <ScreenWithSideColumn paper={to} foot={foot}>
        <ScrollColumn>
          {from}
          {hasSideColumn ? null : (
            <>
              {to}
              <View style={styles.links}>
                {renderLink(t("mov_view_layout"), openTableMap)}
                {renderLink(t("mov_open_cashier"), onCashier)}
              </View>
            </>
          )}
        </ScrollColumn>
      </ScreenWithSideColumn>
    </Screen>
  );
}

export function StepTitle({ text }: { text: string }) {
  return (
    <AppText accessibilityRole="header" weight="bold" size={17} style={styles.title}>
      {text}
    </AppText>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: "row", gap: 8 },
  low: { flex: 1, height: 48 },
  summary: { gap: 2, minHeight: 44, paddingHorizontal: 4 },
  links: { flexDirection: "row", justifyContent: "space-between" },
  title: { lineHeight: 24 },
});
