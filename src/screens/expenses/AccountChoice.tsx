import { useEffect, useState } from "react";
import { onPulled } from "../../sync/pull/pullMaster";
import { ChoiceChips } from "../../ui/ChoiceChips";

export type Accounts = {
  all: readonly string[];
  chosen: string;
  choose: (account: string) => void;
};

type Load = (show: (accounts: string[]) => void) => Promise<string[]>;

/** The accounts that can be chosen. Whatever somebody has tapped stays, also when a newer list comes. */
export function useAccounts(load: Load): Accounts {
  const [all, setAll] = useState<readonly string[]>([]);
  const [first, setFirst] = useState("");
  const [tapped, choose] = useState("");
  useEffect(() => {
    const show = (accounts: string[]) => {
      setAll(accounts);
      setFirst((before) => (accounts.includes(before) ? before : (accounts[0] ?? "")));
    };
    const read = () => void load(show).then(show);
    read();
    // A new device may still be fetching the merchant's.
    return onPulled(read);
  }, [load]);
  return {
    all: tapped && !all.includes(tapped) ? [...all, tapped] : all,
    chosen: tapped || first,
    choose,
  };
}

export function AccountChoice({ accounts }: { accounts: Accounts }) {
  const { all, chosen, choose } = accounts;
  return (
    <ChoiceChips
      isOnGround
      choices={[...new Set(all)]}
      labelOf={(account) => account}
      chosen={chosen}
      onChoose={choose}
    />
  );
}
