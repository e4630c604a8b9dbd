import { useState } from "react";
import { StyleSheet, TouchableOpacity, View } from "react-native";
import { EXTRA_METHODS, type ExtraMethod, xmDesc, xmLabel } from "../../shop/sales/extraMethods";
import {
  isDecimalOrderId,
  SUPERVISOR_ACTION_COMPLIMENT_SETTLE,
} from "../../staff/access/terminalApproval";
import { AppText } from "../../ui/AppText";
import { Dialog } from "../../ui/Dialog";
import { DialogButtons } from "../../ui/DialogButtons";
import { AppInput } from "../../ui/Input";
import { colors, radius, useHasWideContent } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { SupervisorApprovalDialog } from "../approval/SupervisorApprovalDialog";

type ExtraPayMethodsInput = {
  /**
   * The id of the backend's order for this bill. Empty if this device doesn't have it. A free meal
   * (compliment) can't be approved then.
   */
  orderId: string;
  /** The payment method that the guest has already chosen; empty if there is none. */
  asked: string;
  /** Whether the backend can be reached; null if that isn't known. */
  online: boolean | null;
  /**
   * Called with the label of the chosen method, once its approval or bank reference is there, if it
   * needs one. `code`: the approval id or the bank reference. `approver`: the supervisor's user id.
   */
  onDone: (label: string, code?: string, approver?: string) => void;
};

/**
 * More ways to settle a bill, such as a bank transfer or a free meal. `section` has a button for
 * each of them. `dialogs` must be rendered outside of `section`: a rotation of the tablet mounts
 * the section anew, which would clear typed text.
 */
export function useExtraPayMethods({ orderId, asked, online, onDone }: ExtraPayMethodsInput) {
  const { t } = useLang();
  const hasRoom = useHasWideContent();
  const [methodToApprove, setMethodToApprove] = useState<ExtraMethod | null>(null);
  // If the guest has chosen to pay by transfer, the dialog for the bank reference is open from the
  // start. Transfers have no tab, so the payment would otherwise be saved as cash.
  const [isReferenceOpen, setIsReferenceOpen] = useState(asked === "transfer");
  const isCompliment = methodToApprove?.id === "compliment";
  const complimentBlockText =
    online !== true
      ? t("xp_compliment_offline")
      : isDecimalOrderId(orderId)
        ? ""
        : t("xp_compliment_no_order");

  const press = (method: ExtraMethod) => {
    if (method.id === "transfer") setIsReferenceOpen(true);
    else if (method.needsAuth) setMethodToApprove(method);
    else onDone(xmLabel(method, t));
  };
  const section = (
    <View style={styles.section}>
      <AppText accessibilityRole="header" weight="bold" size={18}>
        {t("xp_title")}
      </AppText>
      <AppText size={13} color={colors.muted} style={styles.hint}>
        {t("xp_hint")}
      </AppText>
      <View style={styles.cards}>
        {EXTRA_METHODS.map((method) => {
          const blockText = method.id === "compliment" ? complimentBlockText : "";
          const isBlocked = blockText !== "";
          return (
            <TouchableOpacity
              key={method.id}
              accessibilityRole="button"
              accessibilityLabel={xmLabel(method, t)}
              aria-disabled={isBlocked}
              disabled={isBlocked}
              onPress={() => press(method)}
              style={[styles.card, hasRoom ? styles.quarter : styles.half, isBlocked && styles.off]}
            >
              <AppText weight="semibold" size={15} color={isBlocked ? colors.muted : colors.navy}>
                {xmLabel(method, t)}
              </AppText>
              <AppText size={13} color={colors.muted}>
                {blockText || xmDesc(method, t)}
              </AppText>
            </TouchableOpacity>
          );
        })}
      </View>
    </View>
  );
  const dialogs = (
    <>
      <SupervisorApprovalDialog
        visible={methodToApprove !== null}
        action={isCompliment ? SUPERVISOR_ACTION_COMPLIMENT_SETTLE : "non-sales"}
        refId={isCompliment ? orderId.trim() : undefined}
        lockRefId={isCompliment}
        fallbackAccessKey="order.void"
        onApproved={({ approvalId, supervisorUserId }) => {
          setMethodToApprove(null);
          if (methodToApprove)
            onDone(
              xmLabel(methodToApprove, t),
              approvalId || undefined,
              supervisorUserId || undefined,
            );
        }}
        onCancel={() => setMethodToApprove(null)}
      />
      {isReferenceOpen ? (
        <ReferenceDialog
          onDone={(reference) => onDone(t("xp_m_transfer"), reference)}
          onClose={() => setIsReferenceOpen(false)}
        />
      ) : null}
    </>
  );
  return { section, dialogs };
}

const REFERENCE_LENGTH = { min: 3, max: 32 };

type ReferenceDialogProps = { onDone: (reference: string) => void; onClose: () => void };

function ReferenceDialog({ onDone, onClose }: ReferenceDialogProps) {
  const { t } = useLang();
  const [reference, setReference] = useState("");
  const text = reference.trim();
  const submit = () => {
    if (text.length < REFERENCE_LENGTH.min) return;
    onClose();
    onDone(text);
  };
  return (
    <Dialog title={t("xp_ref_title")} onClose={onClose}>
      <AppText color={colors.muted} style={styles.sub}>
        {t("xp_ref_sub")}
      </AppText>
      <AppInput
        autoFocus
        accessibilityLabel={t("xp_ref_title")}
        placeholder={t("xp_ref_ph")}
        autoCapitalize="characters"
        value={reference}
        onChangeText={(next) => setReference(next.toUpperCase().slice(0, REFERENCE_LENGTH.max))}
        onSubmitEditing={submit}
      />
      <DialogButtons
        back={{ title: t("xp_cancel"), onPress: onClose }}
        next={{
          title: t("xp_ref_done"),
          disabled: text.length < REFERENCE_LENGTH.min,
          onPress: submit,
        }}
        style={styles.buttons}
      />
    </Dialog>
  );
}

const styles = StyleSheet.create({
  section: { gap: 4 },
  hint: { lineHeight: 18 },
  cards: { flexDirection: "row", flexWrap: "wrap", gap: 8, marginTop: 8 },
  card: {
    gap: 2,
    minHeight: 84,
    padding: 12,
    borderRadius: radius.input,
    borderWidth: 1,
    borderColor: colors.line,
    backgroundColor: colors.card,
  },
  quarter: { flexGrow: 1, flexBasis: "22%" },
  half: { flexGrow: 1, flexBasis: "45%" },
  off: { backgroundColor: colors.bg },
  sub: { marginTop: 6, marginBottom: 12, lineHeight: 20 },
  buttons: { marginTop: 20 },
});
