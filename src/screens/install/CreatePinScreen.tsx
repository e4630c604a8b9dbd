/*
 * Collects the PIN on a keypad and shows how many digits are in, first for the new PIN and then
 * for its repetition. `useNewPin` holds the entry and receives each key through `press`; this
 * screen derives its prompt, boxes and message from what the hook returns. Once the PIN is saved,
 * the same route shows `Ready`, which leads on to the sign-in.
 */
import { StyleSheet, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { ADMIN_ID } from "../../base/seedIds";
import { ENTRY_DIGITS, isRepeating, PIN_KEYS } from "../../staff/pins/newPinEntry";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { Keypad } from "../../ui/Keypad";
import { colors, radius, useIsLowWindow, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { openRoute, useRouteParams } from "../navigation";
import { ReadyArt } from "./art/ReadyArt";
import { SetupPage } from "./SetupPage";
import { SetupTitle } from "./SetupTitle";
import { useNewPin } from "./useNewPin";

/**
 * Asks for a new PIN twice while a device is being set up, and stores it. The PIN is for the
 * built-in owner, unless the screen was opened for another user.
 */
export function CreatePinScreen() {
  const { t } = useLang();
  const wide = useIsWide();
  const isLow = useIsLowWindow();
  // The default applies if `userId` is left out of the route's parameters. `branch` is used for
  // display and isn't passed to the hook that saves the PIN.
  const { branch, userId = ADMIN_ID } = useRouteParams<"CreatePin">();
  const { entry, press, error, isSaving, isSaved } = useNewPin(userId);
  // This return has to stay below the hooks. React needs them to run in the same order at every
  // render, also at the one where `isSaved` turns true.
  if (isSaved) return <Ready branch={branch} />;

  // The check also tells TypeScript which form the entry has: `repeated` is read after it has
  // succeeded, `first` otherwise.
  const repeats = isRepeating(entry);
  // The boxes follow the PIN being typed now, so they start counting afresh when the repetition
  // begins. An error takes precedence over the saving text below them.
  const typed = repeats ? entry.repeated : entry.first;
  return (
    <SetupPage isCentred title={t("inst_pin_title")}>
      <View style={styles.prompt}>
        <SetupTitle lead={`${branch} · ${t(repeats ? "inst_pin_confirm" : "inst_pin_new")}`} />
      </View>
      <PinBoxes filled={typed.length} />
      <View style={styles.message}>
        {error ? (
          <AppText accessibilityRole="alert" weight="medium" color={colors.red} style={styles.text}>
            {t(error)}
          </AppText>
        ) : isSaving ? (
          <AppText color={colors.muted} style={styles.text}>
            {t("inst_pin_saving")}
          </AppText>
        ) : null}
      </View>
      <View style={styles.keypad}>
        <Keypad keys={PIN_KEYS} keyHeight={isLow ? 48 : wide ? 72 : 60} onPress={press} />
      </View>
      <AppText size={wide ? 14 : 13} color={colors.muted} style={[styles.text, styles.footer]}>
        {t("inst_pin_secure")}
      </AppText>
    </SetupPage>
  );
}

/**
 * Receives the number of digits, never the digits themselves, so neither the boxes nor the label
 * for screen readers can reveal the PIN. With `filled` at 2, the boxes at index 0 and 1 get a full
 * dot and the rest a hollow one.
 */
function PinBoxes({ filled }: { filled: number }) {
  const wide = useIsWide();
  return (
    <View accessible aria-label={`${filled}/${ENTRY_DIGITS}`} style={styles.boxes}>
      {Array.from({ length: ENTRY_DIGITS }, (_, index) => (
        <View
          // biome-ignore lint/suspicious/noArrayIndexKey: the boxes never change places
          key={index}
          style={[styles.box, wide && styles.boxWide, index < filled && styles.boxFilled]}
        >
          <AppText size={wide ? 22 : 20} color={index < filled ? colors.navy : colors.stroke}>
            {index < filled ? "●" : "○"}
          </AppText>
        </View>
      ))}
    </View>
  );
}

/**
 * A component of its own, because it replaces the whole page. The branch name goes into the
 * translated sentence at the placeholder `b`.
 */
function Ready({ branch }: { branch: string }) {
  const { t } = useLang();
  const wide = useIsWide();
  return (
    <SetupPage isCentred title={t("title_create_pin")}>
      <ReadyArt height={wide ? 280 : 220} />
      <SetupTitle
        title={t("inst_pin_done_title")}
        lead={fillPlaceholders(t("inst_pin_done_desc"), { b: branch })}
      />
      <AppButton
        size="md"
        title={t("inst_pin_enter")}
        onPress={() => openRoute("Login")}
        style={styles.enter}
      />
    </SetupPage>
  );
}

const styles = StyleSheet.create({
  // This text and the message always have room for two lines, so that the keypad doesn't move.
  prompt: { minHeight: 56 },
  boxes: { flexDirection: "row", justifyContent: "center", gap: 12, marginTop: 16 },
  box: {
    width: 52,
    height: 56,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: radius.lg,
    borderWidth: 1.5,
    borderColor: colors.line,
    backgroundColor: colors.card,
  },
  boxWide: { width: 62, height: 66 },
  boxFilled: { borderColor: colors.navy },
  message: { minHeight: 56, justifyContent: "center" },
  keypad: { width: "100%", maxWidth: 380, alignSelf: "center" },
  text: { lineHeight: 20, textAlign: "center" },
  footer: { marginTop: 20 },
  enter: { marginTop: 24 },
});
