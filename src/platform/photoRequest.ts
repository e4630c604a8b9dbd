import type { Picture } from "./pictures.types";

/** A photo that the user is to take with the app's own camera. */
export type PhotoRequest = {
  photo: Promise<Picture | null>;
  /** Closes the camera; null when the user takes no photo. Does nothing once the camera has closed. */
  answer: (photo: Picture | null) => void;
};

let current: PhotoRequest | null = null;
const listeners = new Set<() => void>();

function change(request: PhotoRequest | null): void {
  current = request;
  for (const listener of listeners) listener();
}

/** Opens the camera, and gives its photo. A second request while it is open gets the same photo. */
export function requestPhoto(): Promise<Picture | null> {
  if (current) return current.photo;
  let resolve: PhotoRequest["answer"] = () => {};
  const photo = new Promise<Picture | null>((settle) => {
    resolve = settle;
  });
  const request: PhotoRequest = {
    photo,
    answer: (taken) => {
      if (current !== request) return;
      change(null);
      resolve(taken);
    },
  };
  change(request);
  return photo;
}

/** Closes the camera without an answer. Call it when the screen that has asked is gone. */
export const dropPhotoRequest = () => change(null);

/** null while the camera is closed. */
export const getPhotoRequest = () => current;

/** The listener is called when the camera opens or closes. Returns a function that ends this. */
export function subscribePhotoRequest(listener: () => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}
