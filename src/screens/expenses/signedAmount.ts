import type { PettyEntry } from "../../shop/expenses/entries";
import { rp } from "../../ui/theme";

export const signedAmount = ({ arus, jumlah }: Pick<PettyEntry, "arus" | "jumlah">) =>
  `${arus === "Masuk" ? "+" : "-"}${rp(jumlah)}`;
