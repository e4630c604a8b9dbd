import { useEffect, useState } from "react";
import { holdPhoto } from "../../shop/photos/photoFiles";
import { takePhoto } from "../../shop/photos/preparePhoto";
import { uploadExpensePhotoFirst } from "../../shop/photos/uploadPhoto";
import { useBusy } from "../../ui/useBusy";

export type PaymentProof = {
  /** True if the merchant accepts no payment without a photo. */
  isRequired: boolean;
  /** The photo's address on this device; empty if none was taken. */
  photo: string;
  /** The address of the uploaded photo; empty until it is uploaded. */
  address: string;
  busy: boolean;
  takeProof: () => Promise<void>;
  /**
   * Returns the address of the uploaded photo, and uploads it first if needed. Empty if there is no
   * photo, if the upload fails, or if no photo is required.
   */
  uploadProof: () => Promise<string>;
};

/**
 * The photo that proves a payment. It is kept after a failed payment, until the cashier leaves the
 * screen.
 */
export function usePaymentProof(isRequired: boolean): PaymentProof {
  const [photo, setPhoto] = useState("");
  const [address, setAddress] = useState("");
  const [busy, run] = useBusy();
  useEffect(() => holdPhoto(photo), [photo]);

  const takeProof = () =>
    run(async () => {
      const newPhoto = await takePhoto();
      if (newPhoto === "") return;
      setPhoto(newPhoto);
      setAddress("");
    });

  async function uploadProof(): Promise<string> {
    let uploaded = address;
    if (isRequired && photo !== "" && uploaded === "") {
      await run(async () => {
        uploaded = await uploadExpensePhotoFirst(photo);
        setAddress(uploaded);
      });
    }
    return isRequired ? uploaded : "";
  }

  return { isRequired, photo, address, busy, takeProof, uploadProof };
}
