export enum NoticeBandTone {
  ATTENTION = 'attention',
  DANGER = 'danger',
  PLAIN = 'plain',
}

export enum NoticeBandEdge {
  /** A framed box inside a screen. */
  BOXED = 'boxed',
  /** A strip across the whole width of the frame. */
  FRAME_STRIP = 'frame-strip',
}

export enum NoticeBandSizing {
  PLACEMENT_WIDTH = 'PLACEMENT_WIDTH',
  CONTENT_WIDTH = 'CONTENT_WIDTH',
}

export enum NoticeBandPressingKind {
  NONE = 'none',
  OPENS_DETAIL = 'opens-detail',
  FOLLOW_UPS = 'follow-ups',
}

/** The live-region roles: an alert is announced at once, a status politely. */
export enum NoticeBandLiveRole {
  ALERT = 'alert',
  STATUS = 'status',
}

export function noticeBandLiveRoleOf(tone: NoticeBandTone): NoticeBandLiveRole {
  return tone === NoticeBandTone.DANGER ? NoticeBandLiveRole.ALERT : NoticeBandLiveRole.STATUS;
}
