import { useCallback, useEffect, useRef, useState } from "react";
import { camera } from "../../platform/camera";
import { ensureShiftOpen } from "../../shop/drawer/shiftGuard";
import { shiftClosedText } from "../../shop/drawer/tillBlock";
import { findVoucherOrMemberByCode, type ScanMatch } from "../../shop/vouchers/scannedCode";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import { useStateFor } from "../../ui/useStateFor";
import { applyScannedMember } from "../members/memberRoutes";
import { openRoute, useRouteParams } from "../navigation";

/**
 * What a code is for: setting up this device as a terminal ("claim"), an online order ("qel"), a
 * member or a voucher.
 */
export type ScanTab = "claim" | "qel" | "member" | "voucher";

/**
 * Manages the scan screen: the scanned or typed code, and the member or voucher that it stands for.
 */
export function useQrScan() {
  const { t } = useLang();
  const bill = useRouteParams<"QrScan">();
  const [tab, setTab] = useStateFor<ScanTab>(bill, bill ? "member" : "voucher");
  const [typed, setTyped] = useState("");
  const [match, setMatch] = useState<ScanMatch | null>(null);
  const [hasResult, setHasResult] = useState(false);
  const [message, setMessage] = useState("");
  const [isCameraOn, setIsCameraOn] = useState(false);
  /** Whether the camera's next code counts. The camera may report more codes before it is off. */
  const awaitsCode = useRef(false);
  const [, run] = useBusy();
  const code = typed.trim();

  const startCamera = useCallback(async () => {
    const isAllowed = await camera.allow().catch(() => false);
    setMessage(isAllowed ? "" : t("scan_denied"));
    setIsCameraOn(isAllowed);
    awaitsCode.current = isAllowed;
  }, [t]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, whatever the language becomes
  useEffect(() => void startCamera(), []);

  const enter = (text: string) => {
    setTyped(text);
    setMatch(null);
  };
  const showRefusal = (text: string) => {
    setMessage(text);
    setHasResult(false);
  };

  const check = async () => {
    if (code === "") return showRefusal(t("scan_need_code"));
    setMatch(null);
    if (tab === "voucher" || tab === "member") {
      const found = await findVoucherOrMemberByCode(tab, code).catch(() => undefined);
      if (tab === "member" && found === null) return showRefusal(t("scan_unknown_member"));
      if (!found || (tab === "voucher" && found.amount === 0)) {
        return showRefusal(t("scan_unknown_voucher"));
      }
      setMatch(found);
    }
    setMessage("");
    setHasResult(true);
  };

  const applyCode = async () => {
    if (code.length < 3) return showRefusal(t("scan_short"));
    if (tab === "claim") {
      try {
        return openRoute("Install", { code: code.toUpperCase() });
      } catch {
        return showRefusal(t("scan_nav_fail"));
      }
    }
    if (tab === "qel") return openRoute("QelOrder", { code });
    const navigation = { navigate: openRoute };
    const closedText = shiftClosedText();
    if (!(await ensureShiftOpen(navigation, closedText, setMessage, t("shift_db_error")))) return;
    const stored = match ?? (await findVoucherOrMemberByCode(tab, code).catch(() => null));
    const codeToUse = stored?.code ?? code;
    if (tab === "member" && bill) applyScannedMember(bill, codeToUse);
    else if (tab === "member") openRoute("Cashier", { memberId: codeToUse });
    else if (match) openRoute("Cashier", { voucher: { code: codeToUse, amount: match.amount } });
    else openRoute("Cashier", { voucherCode: codeToUse });
  };

  return {
    tab,
    /**
     * True if the scan was opened to choose a bill's member. Other kinds of codes can't be chosen
     * then.
     */
    isForMember: bill !== undefined,
    typed,
    code,
    match,
    hasResult,
    message,
    isCameraOn,
    enter,
    choose: (next: ScanTab) => {
      setTab(next);
      showRefusal("");
      enter("");
    },
    takeCode: (text: string) => {
      if (!awaitsCode.current) return;
      awaitsCode.current = false;
      setIsCameraOn(false);
      enter(text);
      setMessage("");
      setHasResult(true);
    },
    toggleCamera: () => (isCameraOn ? setIsCameraOn(false) : void run(startCamera)),
    scanAgain: () => setHasResult(false),
    check: () => void run(check),
    use: () => void run(applyCode),
  };
}
