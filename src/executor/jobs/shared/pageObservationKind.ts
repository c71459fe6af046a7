/** What was seen of a listing page on the marketplace. */
export enum PageObservationKind {
  OPEN = 'OPEN',
  STOPPED = 'STOPPED',
  IN_DRAFTS = 'IN_DRAFTS',
  ENDED_PUBLIC_PAGE = 'ENDED_PUBLIC_PAGE',
  ABSENT = 'ABSENT',
  SOLD = 'SOLD',
  HELD_FOR_BUNDLE = 'HELD_FOR_BUNDLE',
}

/** What a page sync can see. */
export type PageSyncObservationKind = Exclude<
  PageObservationKind,
  PageObservationKind.IN_DRAFTS | PageObservationKind.ENDED_PUBLIC_PAGE
>;
