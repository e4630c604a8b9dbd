import type { KeepFocusInSight } from "./focusInSight.types";

function showField(): void {
  const field = document.activeElement;
  if (field instanceof HTMLInputElement) field.scrollIntoView({ block: "nearest" });
}

export const keepFocusInSight: KeepFocusInSight = () => {
  window.addEventListener("resize", showField);
  return () => window.removeEventListener("resize", showField);
};
