import { AppText } from "../../ui/AppText";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

/** Within the text of a line that was ordered before its dish was sold out. */
export function SoldOutMark() {
  const { t } = useLang();
  return (
    <AppText weight="bold" size={13} color={colors.red}>
      {`${t("menu.soldOut")} · `}
    </AppText>
  );
}
