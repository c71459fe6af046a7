export enum ListingStateInSellingList {
  OPEN = 'OPEN',
  PAUSED = 'PAUSED',
}
