import { AppText } from "../../ui/AppText";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

/** Marks a line whose dish was sold out after it had been ordered. */
export function SoldOutMark() {
  const { t } = useLang();
  return (
    <AppText weight="bold" size={13} color={colors.red}>
      {`${t("menu.soldOut")} · `}
    </AppText>
  );
}
