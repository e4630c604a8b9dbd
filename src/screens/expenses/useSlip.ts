import { useState } from "react";
import { tr } from "../../base/i18n/lookup";
import { readRecord, readText } from "../../base/reading";
import { pictures } from "../../platform/pictures";
import { preparePhoto } from "../../shop/photos/preparePhoto";

export type Slip = {
  /** The photo's address on this device; empty while there is none. */
  photo: string;
  error: string;
  take: () => Promise<void>;
  pick: () => Promise<void>;
  clear: () => void;
};

/** The photo of a slip, from the camera or the gallery as the user wants. */
export function useSlip(): Slip {
  const [photo, setPhoto] = useState("");
  const [error, setError] = useState("");
  const ask = async (from: typeof pictures.pickPicture) => {
    setError("");
    try {
      const picture = await from();
      if (picture) setPhoto(await preparePhoto(picture.uri, picture.width, picture.height));
    } catch (failure) {
      const isDenied = /permission/i.test(readText(readRecord(failure).code));
      setError(tr(isDenied ? "petty.photoDenied" : "petty.photoFailed"));
    }
  };
  return {
    photo,
    error,
    // A browser's own dialog offers the camera where there is one.
    take: () => ask(pictures.takePhoto ?? pictures.pickPicture),
    pick: () => ask(pictures.pickPicture),
    clear: () => {
      setPhoto("");
      setError("");
    },
  };
}
