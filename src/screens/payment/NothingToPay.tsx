import { View } from "react-native";
import { AppButton } from "../../ui/Button";
import { EmptyState } from "../../ui/EmptyState";
import type { Icon } from "../../ui/icons";
import { useLang } from "../../ui/useLang";
import { goBack } from "../navigation";

type NothingToPayProps = {
  icon: Icon;
  title: string;
  text: string;
  /** What lets it begin after all. */
  next?: { title: string; onPress: () => void };
};

/** Why this payment can't begin, and the way back. */
export function NothingToPay({ next, ...props }: NothingToPayProps) {
  const { t } = useLang();
  const size = { fullWidth: false, style: { width: 200 } };
  const action = (
    <View style={{ gap: 8 }}>
      {next ? <AppButton {...size} {...next} /> : null}
      <AppButton
        {...size}
        variant={next ? "secondary" : "primary"}
        title={`‹ ${t("c_back")}`}
        onPress={goBack}
      />
    </View>
  );
  return <EmptyState {...props} action={action} />;
}
