import type { ReactNode } from "react";
import { StyleSheet } from "react-native";
import { AppButton } from "../../ui/Button";
import { ErrorRow } from "../../ui/ErrorRow";
import { TextLink } from "../../ui/TextLink";
import { useLang } from "../../ui/useLang";
import { openRoute } from "../navigation";
import type { usePasswordForm } from "./usePasswordForm";

type PasswordSubmitProps = Pick<
  ReturnType<typeof usePasswordForm>,
  "canSubmit" | "submit" | "busy" | "problem"
> & {
  /** Shown between the message and the button. */
  children?: ReactNode;
};

/** The button that sends the user name and the password, and why they were refused. */
export function PasswordSubmit(props: PasswordSubmitProps) {
  const { canSubmit, submit, busy, problem, children } = props;
  const { t } = useLang();
  return (
    <>
      {problem ? (
        <ErrorRow text={problem.kind === "refused" ? problem.text : t("g_login_error_local")} />
      ) : null}
      {problem?.kind === "refused" ? (
        <TextLink
          title={t("login_claim")}
          onPress={() => openRoute("BranchPicker")}
          style={styles.claim}
        />
      ) : null}
      {children}
      <AppButton
        title={t(busy ? "login_verifying" : "g_login_submit")}
        disabled={!canSubmit}
        onPress={submit}
      />
    </>
  );
}

const styles = StyleSheet.create({
  claim: { alignSelf: "flex-start", marginVertical: -8 },
});
