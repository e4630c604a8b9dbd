import type { CachePicture } from "./pictureCache.types";

/** What was asked for, and what is answered: at once, later or never. */
export const unitPictures = {
  asked: [] as string[],
  answer: (_address: string): Promise<boolean> => Promise.resolve(true),
};

export const cachePicture: CachePicture = (address) => {
  unitPictures.asked.push(address);
  return unitPictures.answer(address);
};
