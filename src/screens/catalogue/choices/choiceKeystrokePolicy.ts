/** The choice that a key moves to, around both ends; null when the key moves nothing. */
export function choiceIndexAfterKeystrokeOf(
  key: string,
  choiceIndex: number,
  choiceCount: number,
): number | null {
  switch (key) {
    case 'ArrowRight':
    case 'ArrowDown':
      return (choiceIndex + 1) % choiceCount;
    case 'ArrowLeft':
    case 'ArrowUp':
      return (choiceIndex - 1 + choiceCount) % choiceCount;
    case 'Home':
      return 0;
    case 'End':
      return choiceCount - 1;
    default:
      return null;
  }
}
