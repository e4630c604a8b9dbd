import { AppButton } from "../../ui/Button";
import { Foot } from "../../ui/Foot";
import { NoticeBand } from "../../ui/NoticeBand";
import { rp } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { ClockInNotice } from "./ClockInNotice";
import type { ShiftOpeningForm } from "./useShiftOpening";

/**
 * The button that opens the shift. Above it, a message says why that isn't possible or has failed.
 */
export function OpeningFoot({ opening }: { opening: ShiftOpeningForm }) {
  const { t } = useLang();
  const { amount, mustClockIn, isHeldUp, isAsking, message, forgetRefusal, askPin } = opening;
  return (
    <>
      {mustClockIn ? (
        <ClockInNotice text={t("shf_att_link")} onLeave={forgetRefusal} />
      ) : message && !isAsking ? (
        <NoticeBand isFlat tone="red" text={message} />
      ) : null}
      <Foot>
        <AppButton
          size="xl"
          isOnNavy
          disabled={amount === 0 || isHeldUp}
          title={amount > 0 ? `${t("shf_open_btn")} · ${rp(amount)}` : t("shf_fill_cash")}
          onPress={askPin}
        />
      </Foot>
    </>
  );
}
