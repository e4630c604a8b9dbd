import { useState } from "react";
import { takePhoto } from "../../shop/photos/preparePhoto";
import { uploadExpensePhotoFirst } from "../../shop/photos/uploadPhoto";
import { useBusy } from "../../ui/useBusy";

export type Proof = {
  /** The merchant takes no payment without a photo. */
  isRequired: boolean;
  /** The photo's address on this device; empty while there is none. */
  photo: string;
  /** Where the merchant can see it; empty until it is uploaded. */
  address: string;
  busy: boolean;
  takeProof: () => Promise<void>;
  /** Gives the address, and uploads the photo first where it has none. Empty when that can't be done. */
  uploadProof: () => Promise<string>;
};

/** The photo that proves a payment. It outlives failed payments, until the screen is left. */
export function useProof(isRequired: boolean): Proof {
  const [photo, setPhoto] = useState("");
  const [address, setAddress] = useState("");
  const [busy, run] = useBusy();

  const takeProof = () =>
    run(async () => {
      const taken = await takePhoto();
      if (taken === "") return;
      setPhoto(taken);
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
