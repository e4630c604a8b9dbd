import type { CachePicture } from "./pictureCache.types";

/**
 * Records the requested addresses. A test sets `answer` to decide when and how the loading ends.
 */
export const unitPictureCache = {
  asked: [] as string[],
  answer: (_address: string): Promise<boolean> => Promise.resolve(true),
};

export const cachePicture: CachePicture = (address) => {
  unitPictureCache.asked.push(address);
  return unitPictureCache.answer(address);
};
