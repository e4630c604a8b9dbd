import { StyleSheet, View } from "react-native";
import type { MemberEntry } from "../../shop/members/memberList";
import { saveMember } from "../../shop/members/registration";
import { AppButton } from "../../ui/Button";
import { ErrorRow } from "../../ui/ErrorRow";
import { Foot, FootPair } from "../../ui/Foot";
import { AppInput } from "../../ui/Input";
import { Sheet, SheetPage } from "../../ui/Sheet";
import { useLang } from "../../ui/useLang";

export const EMPTY_MEMBER_DRAFT = { name: "", phone: "", email: "", born: "" };

type MemberDraft = typeof EMPTY_MEMBER_DRAFT;

type NewMemberFormProps = {
  /** The typed text. It is kept if the user closes the sheet by a tap beside it. */
  draft: MemberDraft;
  onDraft: (draft: MemberDraft) => void;
  /** Why the member couldn't be saved; empty if there was no error. */
  refusal: string;
  onRefusal: (text: string) => void;
  busy: boolean;
  run: (work: () => Promise<unknown>) => Promise<void>;
  onClose: () => void;
  onSaved: (member: MemberEntry) => void;
};

export function NewMemberForm(props: NewMemberFormProps) {
  const { draft, onDraft, refusal, onRefusal, busy, run, onClose, onSaved } = props;
  const { t } = useLang();
  const { name, phone, email } = draft;

  const save = async () => {
    onRefusal("");
    const saved = await saveMember(name, phone, email);
    if (typeof saved === "string") onRefusal(saved);
    else if (saved) onSaved(saved);
  };
  const field = (key: keyof MemberDraft) => ({
    value: draft[key],
    onChangeText: (text: string) => onDraft({ ...draft, [key]: text }),
  });
  return (
    <Sheet title={t("mem_add_new")} onClose={onClose}>
      <SheetPage
        title={t("mem_add_new")}
        foot={
          <>
            {refusal ? <ErrorRow text={refusal} style={styles.message} /> : null}
            <Foot>
              <FootPair>
                <AppButton
                  size="md"
                  variant="onNavy"
                  disabled={busy}
                  title={t("mem_cancel_add")}
                  onPress={() => {
                    onDraft(EMPTY_MEMBER_DRAFT);
                    onClose();
                  }}
                />
                <AppButton
                  size="xl"
                  isOnNavy
                  disabled={busy || !name.trim() || !phone.trim()}
                  title={t("mem_save")}
                  onPress={() => void run(save)}
                />
              </FootPair>
            </Foot>
          </>
        }
      >
        <View style={styles.fields}>
          <AppInput
            {...field("name")}
            autoFocus
            label={t("mem_name_label")}
            placeholder={t("mem_name_ph")}
            boxStyle={styles.box}
          />
          <AppInput
            {...field("phone")}
            label={t("mem_phone_label")}
            placeholder={t("mem_phone_ph")}
            inputMode="tel"
            boxStyle={styles.box}
          />
          <AppInput
            {...field("email")}
            label={t("mem_email_label")}
            placeholder={t("mem_email_ph")}
            inputMode="email"
            autoCapitalize="none"
            boxStyle={styles.box}
          />
          <AppInput
            {...field("born")}
            label={t("mem_dob_label")}
            placeholder={t("mem_dob_ph")}
            boxStyle={styles.box}
          />
        </View>
      </SheetPage>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  fields: { gap: 12, paddingHorizontal: 4, paddingBottom: 4 },
  box: { height: 48, paddingHorizontal: 14 },
  message: { borderRadius: 0 },
});
