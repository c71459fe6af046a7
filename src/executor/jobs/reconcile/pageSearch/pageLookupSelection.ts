/** A listing page as the server keeps it. */
export enum PageState {
  OPEN = 'OPEN',
  PAUSED = 'PAUSED',
  ENDED = 'ENDED',
}
