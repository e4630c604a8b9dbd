import { NoticeBand } from "../../ui/NoticeBand";
import { openRoute } from "../navigation";

type ClockInNoticeProps = { text: string; onLeave?: () => void };

/**
 * Says that the user has to clock in before the shift can be opened or closed. A tap opens the
 * attendance screen.
 */
export function ClockInNotice({ text, onLeave }: ClockInNoticeProps) {
  const leave = () => {
    onLeave?.();
    openRoute("Attendance");
  };
  return <NoticeBand isFlat tone="next" text={text} onPress={leave} />;
}
