/*
 * Shows the sale's number and total, takes an email address and hands it to the caller's onSend.
 * The answer of onSend is a text key, which goes back to the caller as part of the draft and is
 * then shown above the buttons. The dialog holds no draft of its own, so each change of the text
 * travels through onChange and returns as a prop. It stays open after sending, until the user
 * closes it.
 */
import { StyleSheet, View } from "react-native";
import { type TextKey, tr } from "../../base/i18n/lookup";
import { Dialog } from "../../ui/Dialog";
import { DialogButtons } from "../../ui/DialogButtons";
import { AppInput } from "../../ui/Input";
import { MoneyText } from "../../ui/Money";
import { NoticeBand } from "../../ui/NoticeBand";
import { colors, rp } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";

/**
 * The typed address and the dialog's message. The caller keeps both, so that they survive closing
 * the dialog.
 */
export type EmailDraft = { address: string; message: TextKey | null };

type EmailDialogProps = {
  sale: { no: string; total: number };
  draft: EmailDraft;
  /**
   * Gets the whole draft each time, not just the part that has changed.
   */
  onChange: (draft: EmailDraft) => void;
  /** Sends or queues the receipt, and returns the message to show. */
  onSend: (address: string) => Promise<TextKey> | TextKey;
  onClose: () => void;
};

/** Asks for the guest's email address, to which the receipt is sent. */
export function EmailDialog({ sale, draft, onChange, onSend, onClose }: EmailDialogProps) {
  const { t } = useLang();
  const [busy, run] = useBusy();
  const { address, message } = draft;
  // This one message means that the address was refused. It also marks the field as wrong, until
  // typing sets the message to null.
  const isRefused = message === "hist_mail_bad";
  // Used by the button and by the keyboard's submit key. The draft is replaced only when onSend
  // has answered, so an earlier message stays visible until then.
  const send = () => run(async () => onChange({ address, message: await onSend(address) }));
  return (
    <Dialog
      title={t("hist_mail_title")}
      onClose={onClose}
      foot={
        <>
          {message ? (
            <View accessibilityLiveRegion="polite">
              <NoticeBand tone={isRefused ? "red" : toneOf(message)} text={tr(message)} />
            </View>
          ) : null}
          <DialogButtons
            back={{ title: t("c_close"), onPress: onClose }}
            next={{ title: busy ? "..." : t("hist_mail_send"), disabled: busy, onPress: send }}
          />
        </>
      }
    >
      <View style={styles.content}>
        <MoneyText
          text={`${t("rc_title")} ${sale.no} • ${rp(sale.total)}`}
          color={colors.muted}
          style={styles.sale}
        />
        <AppInput
          autoFocus
          accessibilityLabel={t("ok_email")}
          placeholder={t("hist_mail_ph")}
          keyboardType="email-address"
          inputMode="email"
          autoCapitalize="none"
          autoCorrect={false}
          value={address}
          onChangeText={(text) => onChange({ address: text, message: null })}
          onSubmitEditing={send}
          error={isRefused}
        />
      </View>
    </Dialog>
  );
}

/**
 * Only a receipt that was really sent is green. Other messages, such as one for a queued receipt,
 * are amber, and the refusal is handled before this is called.
 */
const toneOf = (message: TextKey) => (message === "hist_mail_sent" ? "green" : "amber");

const styles = StyleSheet.create({
  content: { gap: 12, marginTop: 8 },
  sale: { lineHeight: 20 },
});
