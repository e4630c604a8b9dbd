import { AppText } from "../../ui/AppText";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { useWallLayout } from "./useWallLayout";

/** A note that a second customer display on this device needs a special build of the app. */
export function SecondDisplayNote({ color = colors.muted }: { color?: string }) {
  const { t } = useLang();
  const { size } = useWallLayout();
  return (
    <AppText
      size={13}
      color={color}
      style={{ paddingHorizontal: size(32, 16), paddingVertical: size(12, 8) }}
    >
      {t("disp_hint")}
    </AppText>
  );
}
