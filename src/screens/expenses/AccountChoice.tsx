import { useEffect, useState } from "react";
import { onPulled } from "../../sync/pull/pullMaster";
import { ChoiceChips } from "../../ui/ChoiceChips";

export type ExpenseAccounts = {
  all: readonly string[];
  chosen: string;
  choose: (account: string) => void;
};

type LoadAccounts = (show: (accounts: string[]) => void) => Promise<string[]>;

/**
 * Returns the accounts on which an expense or petty cash can be booked, such as "Transport". An
 * account that the user has chosen stays chosen, even if a newer list doesn't contain it.
 */
export function useExpenseAccounts(load: LoadAccounts): ExpenseAccounts {
  const [all, setAll] = useState<readonly string[]>([]);
  const [defaultAccount, setDefaultAccount] = useState("");
  const [tappedAccount, choose] = useState("");
  useEffect(() => {
    const show = (accounts: string[]) => {
      setAll(accounts);
      setDefaultAccount((before) => (accounts.includes(before) ? before : (accounts[0] ?? "")));
    };
    const read = () => void load(show).then(show);
    read();
    // On a new device, the merchant's accounts may arrive only with the first pull.
    return onPulled(read);
  }, [load]);
  return {
    all: tappedAccount && !all.includes(tappedAccount) ? [...all, tappedAccount] : all,
    chosen: tappedAccount || defaultAccount,
    choose,
  };
}

export function AccountChoice({ accounts }: { accounts: ExpenseAccounts }) {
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
