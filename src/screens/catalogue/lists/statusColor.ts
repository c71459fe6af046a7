/** How loudly a state is shown. The components turn it into colours; the rules never name one. */
export enum StatusColor {
  /** Good, finished or live. */
  GREEN = 'green',
  /** Neutral, waiting or running. */
  GRAY = 'gray',
  /** Wants the seller's attention, but nothing failed. */
  AMBER = 'amber',
  /** Failed, or needs the seller to act. */
  RED = 'red',
  BLUE = 'blue',
  /** Strong and emphasised. */
  INK = 'ink',
}
