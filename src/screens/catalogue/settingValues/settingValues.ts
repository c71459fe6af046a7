/** How the hashtags of a description are laid out. */
export enum HashtagLayout {
  VERTICAL = 'VERTICAL',
  HORIZONTAL = 'HORIZONTAL',
}

export enum BusinessEntityKind {
  SOLE_PROPRIETOR = 'SOLE_PROPRIETOR',
  CORPORATION = 'CORPORATION',
}

/** What Selvio offers on a marketplace at present. */
export enum PlatformState {
  NOT_LAUNCHED = 'NOT_LAUNCHED',
  LAUNCHED = 'LAUNCHED',
  /** Takes no new listings. */
  SELLING_HALTED = 'SELLING_HALTED',
  HALTED = 'HALTED',
}

/** A shipping setting that follows the seller's common default. */
export const INHERIT_SETTING = 'INHERIT';
