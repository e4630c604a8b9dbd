import { NoticeBand } from "../../ui/NoticeBand";
import { openRoute } from "../navigation";

type ClockInFirstProps = { text: string; onLeave?: () => void };

/** Says what holds up the shift, and leads to where it is mended. */
export function ClockInFirst({ text, onLeave }: ClockInFirstProps) {
  const leave = () => {
    onLeave?.();
    openRoute("Attendance");
  };
  return <NoticeBand isFlat tone="next" text={text} onPress={leave} />;
}
