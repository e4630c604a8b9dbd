/*
 * Shows guests either the queue or the running order. The device's tag and its pairing decide
 * which till is followed and which tab comes first. The outer component reads both and keeps the
 * pairing fresh, while the inner one loads the view for that place and holds the chosen tab. On a
 * view-only device the tab stays at its home, and the callbacks for choosing a tab, calling a
 * guest and simulating a payment are left out, so the parts below hide those controls.
 */
import { useEffect, useState } from "react";
import { subscribeRealtimeIdle } from "../../backend/realtime/channels";
import { callRepeatedly } from "../../base/callRepeatedly";
import { getBinding, getTerminal } from "../../session/binding";
import { getBoundOrDeviceTag } from "../../session/device/deviceTag";
import { isViewOnlyTag } from "../../session/device/terminalTag";
import { publishDisplay } from "../../shop/displays/displayBus";
import { outdatedWarning } from "../../shop/displays/freshness";
import { loadFirstPromotionText } from "../../shop/displays/shownPromotions";
import { refreshPairing } from "../../staff/terminal/pairing";
import { DisplayWarning } from "../../ui/DisplayWarning";
import { useLang } from "../../ui/useLang";
import { DisplayHead, type DisplayTab } from "./DisplayHead";
import { GuestQueue } from "./GuestQueue";
import { PaidPreview } from "./PaidPreview";
import { RunningOrder } from "./RunningOrder";
import { useIsBackendCutOff } from "./useBackendReach";
import { useCustomerView } from "./useCustomerView";
import { usePulledData } from "./usePulledData";
import { useRegularRender } from "./useRegularRender";
import { WallScreen } from "./WallScreen";

const PAIRING_REFRESH_MS = 60_000;

/**
 * The screen that faces the guests. A terminal that is a customer display shows the order of its
 * paired till. Other devices also show the queue.
 */
export function CustomerDisplayScreen() {
  // The tag and the binding below are read by plain calls during the render, without a
  // subscription. A new pairing therefore takes effect only at the next render.
  useRegularRender();
  const tag = getBoundOrDeviceTag();
  const isForTill = tag === "view_pelanggan";
  // A missing or blank id becomes "", for example "  " gives "" and " K2 " gives "K2". A device
  // that isn't a till's display also gets "", so an empty id alone doesn't mean unpaired.
  const pairedId = (isForTill && getBinding()?.pairedKasirId?.trim()) || "";
  useEffect(() => {
    if (!isForTill) return;
    void refreshPairing();
    // What this call returns is the cleanup of the effect. Without the `return`, the repeated
    // refresh would go on after the screen is gone.
    return callRepeatedly(PAIRING_REFRESH_MS, refreshPairing);
  }, [isForTill]);
  const place = {
    isViewOnly: isViewOnlyTag(tag),
    isUnpaired: isForTill && pairedId === "",
    pairedId,
  };
  // When the display is paired with another till, the new key discards the old till's order.
  return <Display key={pairedId} place={place} home={isForTill ? "order" : "queue"} />;
}

type DisplayProps = {
  place: Parameters<typeof useCustomerView>[0];
  home: DisplayTab;
};

function Display({ place, home }: DisplayProps) {
  const { t } = useLang();
  const { isViewOnly, isUnpaired } = place;
  const { view, isLive, heardAt } = useCustomerView(place);
  const promotion = usePulledData(loadFirstPromotionText) ?? "";
  const isCutOff = useIsBackendCutOff();
  const isIdle = useRealtimeIdle();
  // `home` counts only when the component mounts. The state is lost when the key changes, so a
  // newly paired display starts at its home tab again.
  const [chosen, setChosen] = useState<DisplayTab>(home);
  const tab = isViewOnly ? home : chosen;
  // This warning appears in one place at a time: as the age in the offline banner while the
  // backend is cut off, otherwise in the note of the head.
  const staleWarning = outdatedWarning(isLive, heardAt);
  const isUnbound = getTerminal().branchId === "";
  // With nothing in preparation `next` is undefined, and a call then publishes nothing.
  const [next] = view.queue.preparing;
  return (
    <WallScreen>
      {isUnpaired ? (
        <DisplayWarning text={t("disp_unpaired")} />
      ) : isUnbound ? (
        <DisplayWarning text={t("terminal_unbound_hint")} />
      ) : null}
      {isCutOff ? <DisplayWarning text={t("disp_offline_banner")} age={staleWarning} /> : null}
      <DisplayHead
        tab={tab}
        ticket={view.order.ticket}
        note={[!isCutOff && staleWarning, isIdle && t("rt_idle")].filter(Boolean).join(" · ")}
        isLow={isCutOff || isUnpaired}
        onChoose={isViewOnly ? undefined : setChosen}
      />
      {tab === "queue" ? (
        <GuestQueue
          lists={view.queue}
          promotion={promotion}
          onCall={
            isViewOnly ? undefined : () => next && publishDisplay({ type: "call", ticket: next })
          }
        />
      ) : tab === "order" ? (
        <RunningOrder
          order={view.order}
          canPay={!isCutOff && !isUnpaired}
          promotion={isUnpaired ? promotion : ""}
          onPaid={isViewOnly ? undefined : () => setChosen("success")}
        />
      ) : (
        <PaidPreview total={view.order.total} onBack={() => setChosen("queue")} />
      )}
    </WallScreen>
  );
}

function useRealtimeIdle(): boolean {
  const [isIdle, setIsIdle] = useState(false);
  // The subscription's return value serves as the cleanup. Until the first report the state is
  // false, so no idle note is shown.
  useEffect(() => subscribeRealtimeIdle(setIsIdle), []);
  return isIdle;
}
