import { useEffect, useState } from "react";
import { onPulled } from "../../sync/pull/pullMaster";
import { ChoiceChips } from "../../ui/ChoiceChips";

export type Accounts = {
  all: readonly string[];
  chosen: string;
  choose: (account: string) => void;
};

/** The accounts that can be chosen: the app's own ones until the others are known. */
export function useAccounts(builtIn: readonly string[], load: () => Promise<string[]>): Accounts {
  const [all, setAll] = useState(builtIn);
  const [choice, choose] = useState("");
  useEffect(() => {
    const read = () => void load().then(setAll);
    read();
    // A new device may still be fetching the merchant's.
    return onPulled(read);
  }, [load]);
  const chosen = all.includes(choice) ? choice : (all[0] ?? "");
  return { all, chosen, choose };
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
