export function ReviewCard() {
  return null;
}
