import { useEffect, useState } from "react";
import {
  getNotif,
  loadNotif,
  type NotifPrefs,
  setNotif,
} from "../../backend/notifications/preferences";
import { getAutocut, setAutocut } from "../../shop/printing/autocut";
import { LanguageSwitch } from "../../ui/LanguageSwitch";
import { RowLink } from "../../ui/RowLink";
import { SwitchRow, Toggle } from "../../ui/SwitchRow";
import { useFreshData } from "../../ui/useFreshData";
import { useLang } from "../../ui/useLang";
import { openRoute } from "../navigation";
import { Group } from "./Group";

export function PrintGroup() {
  const { t } = useLang();
  const { data: stored } = useFreshData(getAutocut);
  const [chosen, setChosen] = useState<boolean>();
  const isCut = chosen ?? stored ?? true;
  const toggle = () => {
    setChosen(!isCut);
    void setAutocut(!isCut);
  };
  return (
    <Group title={t("settings.printerPrint")}>
      <RowLink
        title={t("settings.printConn")}
        detail={t("settings.printConnSub")}
        onPress={() => openRoute("Printers")}
      />
      <RowLink
        title={t("settings.menuPrint")}
        detail={t("settings.menuPrintSub")}
        onPress={() => openRoute("MenuPrinting")}
      />
      <SwitchRow
        isMenuRow
        label={t("settings.autoCut")}
        detail={t("settings.autoCutSub")}
        on={isCut}
        onPress={toggle}
      />
    </Group>
  );
}

export function OperationGroup() {
  const { t } = useLang();
  const [{ soundNewOrder, autoPrintKitchen }, change] = useNotifPrefs();
  return (
    <Group title={t("settings.operational")}>
      <RowLink
        title={t("settings.stock")}
        detail={t("settings.stockSub")}
        onPress={() => openRoute("Stock")}
      />
      <RowLink
        title={t("settings.tableTimer")}
        detail={t("settings.tableTimerSub")}
        onPress={() => openRoute("TableTimer")}
      />
      <SwitchRow
        isMenuRow
        label={t("settings.newOrderSound")}
        detail={t("settings.newOrderSoundSub")}
        on={soundNewOrder}
        onPress={() => change({ soundNewOrder: !soundNewOrder })}
      />
      <SwitchRow
        isMenuRow
        label={t("settings.autoKitchen")}
        detail={t("settings.autoKitchenSub")}
        on={autoPrintKitchen}
        onPress={() => change({ autoPrintKitchen: !autoPrintKitchen })}
      />
    </Group>
  );
}

export function DisplayGroup() {
  const { t } = useLang();
  const [{ customerDisplay }, change] = useNotifPrefs();
  return (
    <Group title={t("settings.displayScan")}>
      <RowLink
        title={t("settings.customerDisplay")}
        detail={t("settings.customerDisplaySub")}
        right={
          <Toggle
            label={t("settings.customerDisplay")}
            on={customerDisplay}
            onPress={() => change({ customerDisplay: !customerDisplay })}
          />
        }
        onPress={() => openRoute("CustomerDisplay")}
      />
      <RowLink
        title={t("settings.idle")}
        detail={t("settings.idleSub")}
        onPress={() => openRoute("Idle")}
      />
      <RowLink
        title={t("settings.scanQr")}
        detail={t("settings.scanQrSub")}
        onPress={() => openRoute("QrScan")}
      />
    </Group>
  );
}

export function HelpGroup() {
  const { t, isLocked } = useLang();
  return (
    <Group title={t("settings.dataHelp")}>
      <RowLink
        title={t("settings.sync")}
        detail={t("settings.syncSub")}
        onPress={() => openRoute("Sync")}
      />
      <RowLink
        title={t("settings.log")}
        detail={t("settings.logSub")}
        onPress={() => openRoute("Log")}
      />
      <RowLink title={t("settings.backup")} detail={t("settings.backupSub")} />
      {isLocked ? null : (
        <RowLink
          title={t("settings.language")}
          detail={t("settings.languageName")}
          right={<LanguageSwitch />}
        />
      )}
      <RowLink
        title={t("settings.help")}
        detail={t("settings.helpSub")}
        onPress={() => openRoute("Help")}
      />
      <RowLink
        title={t("settings.about")}
        detail="Tamboru Order v1.0.0"
        onPress={() => openRoute("About")}
      />
    </Group>
  );
}

function useNotifPrefs(): [NotifPrefs, (changes: Partial<NotifPrefs>) => void] {
  const [prefs, setPrefs] = useState(getNotif);
  useEffect(() => void loadNotif().then(setPrefs), []);
  return [prefs, (changes) => setPrefs(setNotif(changes))];
}
