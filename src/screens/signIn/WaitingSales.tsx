import { useEffect, useState } from "react";
import type { StyleProp, ViewStyle } from "react-native";
import { whenRestored } from "../../backend/outbox/outbox";
import { countWaitingSales } from "../../backend/outbox/waiting";
import { fill } from "../../base/i18n/fill";
import { onPushProgress } from "../../sync/push/push";
import { NoticeBand } from "../../ui/NoticeBand";
import { useLang } from "../../ui/useLang";

/**
 * Says how many sales are still unsent. The backend only accepts them while somebody is signed in.
 */
export function WaitingSales({ style }: { style?: StyleProp<ViewStyle> }) {
  const { t } = useLang();
  const [count, setCount] = useState(0);
  useEffect(() => {
    const read = () => setCount(countWaitingSales());
    void whenRestored().then(read);
    return onPushProgress(read);
  }, []);
  if (count === 0) return null;
  return <NoticeBand text={fill(t("login_waiting_sales"), { n: count })} style={style} />;
}
