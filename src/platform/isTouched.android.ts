import type { IsTouched } from "./isTouched.types";

/**
 * Compares the places. React Native's `target` is no help: for all fingers, it is the view that the
 * first one touched.
 */
export const isTouched: IsTouched = (view, { pageX, pageY }) => {
  let isInside = false;
  // On Android, `measure` calls back before it returns.
  view.measure((_x, _y, width, height, left, top) => {
    const [x, y] = [pageX - left, pageY - top];
    isInside = x >= 0 && x < width && y >= 0 && y < height;
  });
  return isInside;
};
