import { useEffect, useState } from "react";
import {
  getNotif,
  loadNotifPrefs,
  type NotifPrefs,
  setNotif,
} from "../../backend/notifications/preferences";
import { getAutocut, setAutocut } from "../../shop/printing/autocut";
import { LanguageSwitch } from "../../ui/LanguageSwitch";
import { LinkRow } from "../../ui/LinkRow";
import { SwitchRow, Toggle } from "../../ui/SwitchRow";
import { useFreshData } from "../../ui/useFreshData";
import { useLang } from "../../ui/useLang";
import { openRoute } from "../navigation";
import { SettingsGroup } from "./SettingsGroup";

export function PrintGroup() {
  const { t } = useLang();
  const { data: stored } = useFreshData(getAutocut);
  const [chosen, setChosen] = useState<boolean>();
  const isAutocutOn = chosen ?? stored ?? true;
  const toggle = () => {
    setChosen(!isAutocutOn);
    void setAutocut(!isAutocutOn);
  };
  return (
    <SettingsGroup title={t("settings.printerPrint")}>
      <LinkRow
        title={t("settings.printConn")}
        detail={t("settings.printConnSub")}
        onPress={() => openRoute("Printers")}
      />
      <LinkRow
        title={t("settings.menuPrint")}
        detail={t("settings.menuPrintSub")}
        onPress={() => openRoute("MenuPrinting")}
      />
      <SwitchRow
        isMenuRow
        label={t("settings.autoCut")}
        detail={t("settings.autoCutSub")}
        on={isAutocutOn}
        onPress={toggle}
      />
    </SettingsGroup>
  );
}

export function OperationGroup() {
  const { t } = useLang();
  const [{ soundNewOrder, autoPrintKitchen }, change] = useNotifPrefs();
  return (
    <SettingsGroup title={t("settings.operational")}>
      <LinkRow
        title={t("settings.stock")}
        detail={t("settings.stockSub")}
        onPress={() => openRoute("Stock")}
      />
      <LinkRow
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
    </SettingsGroup>
  );
}

export function DisplayGroup() {
  const { t } = useLang();
  const [{ customerDisplay }, change] = useNotifPrefs();
  return (
    <SettingsGroup title={t("settings.displayScan")}>
      <LinkRow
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
      <LinkRow
        title={t("settings.idle")}
        detail={t("settings.idleSub")}
        onPress={() => openRoute("Idle")}
      />
      <LinkRow
        title={t("settings.scanQr")}
        detail={t("settings.scanQrSub")}
        onPress={() => openRoute("QrScan")}
      />
    </SettingsGroup>
  );
}

export function HelpGroup() {
  const { t, isLocked } = useLang();
  return (
    <SettingsGroup title={t("settings.dataHelp")}>
      <LinkRow
        title={t("settings.sync")}
        detail={t("settings.syncSub")}
        onPress={() => openRoute("Sync")}
      />
      <LinkRow
        title={t("settings.log")}
        detail={t("settings.logSub")}
        onPress={() => openRoute("Log")}
      />
      <LinkRow title={t("settings.backup")} detail={t("settings.backupSub")} />
      {isLocked ? null : (
        <LinkRow
          title={t("settings.language")}
          detail={t("settings.languageName")}
          right={<LanguageSwitch />}
        />
      )}
      <LinkRow
        title={t("settings.help")}
        detail={t("settings.helpSub")}
        onPress={() => openRoute("Help")}
      />
      <LinkRow
        title={t("settings.about")}
        detail="Tamboru Order v1.0.0"
        onPress={() => openRoute("About")}
      />
    </SettingsGroup>
  );
}

function useNotifPrefs(): [NotifPrefs, (changes: Partial<NotifPrefs>) => void] {
  const [prefs, setPrefs] = useState(getNotif);
  useEffect(() => void loadNotifPrefs().then(setPrefs), []);
  return [prefs, (changes) => setPrefs(setNotif(changes))];
}
