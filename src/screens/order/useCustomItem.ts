import { useState } from "react";
import { readTypedAmount } from "../../base/money/typedAmount";
import { readCount } from "../../base/reading";
import { rp } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { openRoute } from "../navigation";

export type CustomItemState = {
  name: string;
  setName: (name: string) => void;
  typedPrice: string;
  setTypedPrice: (price: string) => void;
  typedQty: string;
  setTypedQty: (qty: string) => void;
  price: number;
  qty: number;
  /** Descriptions of the items that were added since the screen was opened. */
  added: readonly string[];
  warning: string;
  addToOrder: () => void;
};

/**
 * The form for an item that isn't on the menu. `station`: the kitchen station that prepares it.
 * `note`: its kitchen note.
 */
export function useCustomItem(station: string, note: string): CustomItemState {
  const { t } = useLang();
  const [name, setName] = useState("");
  const [typedPrice, setTypedPrice] = useState("");
  const [typedQty, setTypedQty] = useState("1");
  const [added, setAdded] = useState<readonly string[]>([]);
  const [warning, setWarning] = useState("");
  const price = readTypedAmount(typedPrice);
  const qty = Math.max(1, readCount(typedQty));

  const addToOrder = () => {
    const item = { name: name.trim(), price, qty, note, station };
    if (item.name === "") return setWarning(t("fillNameFirst"));
    if (price <= 0) return setWarning(t("pricePositiveA") + rp(0) + t("pricePositiveB"));
    setWarning("");
    setAdded((items) => [...items, `${qty}x ${item.name} - ${rp(price * qty)} · ${station}`]);
    setName("");
    openRoute("Cashier", { customItem: item });
  };
  return {
    name,
    setName,
    typedPrice,
    setTypedPrice,
    typedQty,
    setTypedQty,
    price,
    qty,
    added,
    warning,
    addToOrder,
  };
}
