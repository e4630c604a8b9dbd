import type { CachePicture } from "./pictureCache.types";

/**
 * Records the requested addresses. A test sets `answer` to decide when and how the loading ends.
 */
export const unitPictures = {
  asked: [] as string[],
  answer: (_address: string): Promise<boolean> => Promise.resolve(true),
};

export const cachePicture: CachePicture = (address) => {
  unitPictures.asked.push(address);
  return unitPictures.answer(address);
};
