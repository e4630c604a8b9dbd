import type { Picture } from "./pictures.types";

/** A request to the user to take a photo with the app's own camera. */
export type PhotoRequest = {
  photo: Promise<Picture | null>;
  /**
   * Closes the camera and resolves `photo`; with null if the user takes no photo. Does nothing and
   * returns false if the camera is closed already.
   */
  answer: (photo: Picture | null) => boolean;
};

let currentRequest: PhotoRequest | null = null;
const listeners = new Set<() => void>();

function setPhotoRequest(request: PhotoRequest | null): void {
  currentRequest = request;
  for (const listener of listeners) listener();
}

/**
 * Opens the camera and returns the photo; null if the user takes none. A second call while the
 * camera is open gets the same photo. Never settles after `dropPhotoRequest`.
 */
export function requestPhoto(): Promise<Picture | null> {
  if (currentRequest) return currentRequest.photo;
  let resolve: (photo: Picture | null) => void = () => {};
  const photo = new Promise<Picture | null>((settle) => {
    resolve = settle;
  });
  const request: PhotoRequest = {
    photo,
    answer: (result) => {
      if (currentRequest !== request) return false;
      setPhotoRequest(null);
      resolve(result);
      return true;
    },
  };
  setPhotoRequest(request);
  return photo;
}

/**
 * Closes the camera, and leaves the request's promise unresolved. Call it when the component that
 * shows the camera is unmounted.
 */
export const dropPhotoRequest = () => setPhotoRequest(null);

/** The current request; null while the camera is closed. */
export const getPhotoRequest = () => currentRequest;

/** Calls the listener when the camera opens or closes. Returns a function that ends this. */
export function subscribePhotoRequest(listener: () => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}
