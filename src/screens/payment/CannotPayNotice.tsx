import { AppButton } from "../../ui/Button";
import { EmptyState } from "../../ui/EmptyState";
import type { Icon } from "../../ui/icons";
import { useLang } from "../../ui/useLang";
import { goBack } from "../navigation";

type CannotPayNoticeProps = {
  icon: Icon;
  title: string;
  text: string;
};

/** Shown in place of a payment screen if the bill can't be paid. Has a button that goes back. */
export function CannotPayNotice(props: CannotPayNoticeProps) {
  const { t } = useLang();
  const backButton = (
    <AppButton
      fullWidth={false}
      title={`‹ ${t("c_back")}`}
      onPress={goBack}
      style={{ width: 200 }}
    />
  );
  return <EmptyState {...props} action={backButton} />;
}
