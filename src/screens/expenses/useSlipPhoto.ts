import { useEffect, useState } from "react";
import { tr } from "../../base/i18n/lookup";
import { readRecord, readText } from "../../base/reading";
import { pictures } from "../../platform/pictures";
import { holdPhoto } from "../../shop/photos/photoFiles";
import { preparePhoto } from "../../shop/photos/preparePhoto";

export type SlipPhotoState = {
  /** The path of the photo on this device; empty if there is none. */
  photo: string;
  error: string;
  take: () => Promise<void>;
  pick: () => Promise<void>;
  clear: () => void;
};

/**
 * Holds the photo of an expense's slip, which the user takes with the camera or picks from the
 * gallery.
 */
export function useSlipPhoto(): SlipPhotoState {
  const [photo, setPhoto] = useState("");
  const [error, setError] = useState("");
  useEffect(() => holdPhoto(photo), [photo]);
  const requestPhoto = async (openPicker: typeof pictures.pickPicture) => {
    setError("");
    try {
      const picture = await openPicker();
      if (picture) setPhoto(await preparePhoto(picture.uri, picture.width, picture.height));
    } catch (failure) {
      const isDenied = /permission/i.test(readText(readRecord(failure).code));
      setError(tr(isDenied ? "petty.photoDenied" : "petty.photoFailed"));
    }
  };
  return {
    photo,
    error,
    // In a browser, the file dialog also offers the camera if there is one.
    take: () => requestPhoto(pictures.takePhoto ?? pictures.pickPicture),
    pick: () => requestPhoto(pictures.pickPicture),
    clear: () => {
      setPhoto("");
      setError("");
    },
  };
}
