import {
  LISTING_STATE_BADGES,
  LISTING_TASK_STATE_BADGES,
  NOT_DESTINATION_TEXT,
} from '../product/listingStandings.ts';

/** How a product stands on a marketplace. */
export enum PlatformMarkState {
  ON_SALE = 'on-sale',
  WAITING_FOR_LISTING = 'waiting-for-listing',
  AWAITING_STOCK = 'awaiting-stock',
  AWAITING_WITHDRAWAL = 'awaiting-withdrawal',
  PAUSED = 'paused',
  WITHDRAWN = 'withdrawn',
  SOLD_OUT = 'sold-out',
  /** Chosen as a destination, not listed yet. */
  LISTING_CANDIDATE = 'listing-candidate',
  NOT_DESTINATION = 'not-destination',
}

export enum PlatformMarkFrame {
  SOLID = 'solid',
  ATTENTION = 'attention',
  DASHED = 'dashed',
  FILLED = 'filled',
  NONE = 'none',
  STRONG_SOLID = 'strong-solid',
  /** Set by the frame's account marks themselves; no product's mark has it. */
  LOGIN_NEEDED = 'login-needed',
}

/** The sign in the mark's lower corner. */
export enum PlatformMarkCorner {
  CHECK = 'check',
  CLOCK = 'clock',
  PAUSE = 'pause',
  DASH = 'dash',
  ATTENTION = 'attention',
  LOGIN = 'login',
  LISTED_ELSEWHERE = 'listed-elsewhere',
  NONE = 'none',
}

export enum PlatformMarkPictureTone {
  COLORED = 'colored',
  GRAY = 'gray',
  FAINT = 'faint',
}

export enum PlatformMarkPicture {
  MERCARI = 'mercari',
  RAKUMA = 'rakuma',
  YAHOO_FURIMA = 'yahoo-furima',
  YAHOO_AUCTION = 'yahoo-auction',
}

export type PlatformMarkFacts = {
  readonly state: PlatformMarkState;
  readonly needsAttention: boolean;
  /** The marketplace needs a login before the state can be confirmed. */
  readonly needsLogin: boolean;
  /** The product has another listing on this marketplace, so no new one is made. */
  readonly isListedElsewhere?: boolean;
};

export type PlatformMarkLook = {
  readonly frame: PlatformMarkFrame;
  readonly corner: PlatformMarkCorner;
  readonly pictureTone: PlatformMarkPictureTone;
};

export function platformMarkLookOf(facts: PlatformMarkFacts): PlatformMarkLook {
  const look = facts.isListedElsewhere ? LISTED_ELSEWHERE_LOOK : LOOK_BY_STATE[facts.state];
  if (facts.needsAttention) {
    return {
      ...look,
      frame: PlatformMarkFrame.ATTENTION,
      corner: PlatformMarkCorner.ATTENTION,
    };
  }
  if (facts.needsLogin && facts.state !== PlatformMarkState.NOT_DESTINATION) {
    return { ...look, corner: PlatformMarkCorner.LOGIN };
  }
  return look;
}

export function platformMarkPictureOf(platformCode: string): PlatformMarkPicture | null {
  return PICTURE_BY_PLATFORM_CODE.get(platformCode) ?? null;
}

/** The letter that tells apart two marketplaces with the same picture. */
export function platformMarkTagOf(platformCode: string): string | null {
  return platformCode === 'MERCARI_SHOPS' ? 'S' : null;
}

const { AWAITING_STOCK, LISTING_CANDIDATE, ON_SALE, PAUSED, SOLD_OUT, WITHDRAWN } =
  LISTING_STATE_BADGES;

export const PLATFORM_MARK_LEGEND_LINES: readonly {
  readonly sampleFacts: PlatformMarkFacts;
  readonly title: string;
  readonly supplement: string | null;
}[] = [
  {
    sampleFacts: plainFactsOf(PlatformMarkState.ON_SALE),
    title: ON_SALE.label,
    supplement: 'いま出ています',
  },
  {
    sampleFacts: plainFactsOf(PlatformMarkState.LISTING_CANDIDATE),
    title: LISTING_CANDIDATE.label,
    supplement: '出品先に選んだフリマ。「出品する」で出ます',
  },
  {
    sampleFacts: plainFactsOf(PlatformMarkState.WAITING_FOR_LISTING),
    title: `${LISTING_TASK_STATE_BADGES.WAITING.label}・${AWAITING_STOCK.label}`,
    supplement: null,
  },
  {
    sampleFacts: plainFactsOf(PlatformMarkState.PAUSED),
    title: PAUSED.label,
    supplement: null,
  },
  {
    sampleFacts: plainFactsOf(PlatformMarkState.WITHDRAWN),
    title: `${WITHDRAWN.label}・${SOLD_OUT.label}`,
    supplement: null,
  },
  {
    sampleFacts: plainFactsOf(PlatformMarkState.NOT_DESTINATION),
    title: NOT_DESTINATION_TEXT,
    supplement: null,
  },
  {
    sampleFacts: { ...plainFactsOf(PlatformMarkState.LISTING_CANDIDATE), needsAttention: true },
    title: '要対応',
    supplement: '行の下に、起きたことを 1 行で出します',
  },
  {
    sampleFacts: { ...plainFactsOf(PlatformMarkState.ON_SALE), needsLogin: true },
    title: 'ログインが必要',
    supplement: 'ログインするまで、状態を確かめられません',
  },
  {
    sampleFacts: { ...plainFactsOf(PlatformMarkState.NOT_DESTINATION), isListedElsewhere: true },
    title: 'このフリマに出ています',
    supplement: 'ほかの出品があるので、新しく出品しません',
  },
];

export const PLATFORM_MARK_LEGEND_NOTE =
  '印は、利用するフリマの並びのとおりに、どの商品でも同じ位置に出ます。';

function plainFactsOf(state: PlatformMarkState): PlatformMarkFacts {
  return { state, needsAttention: false, needsLogin: false, isListedElsewhere: false };
}

const LISTED_ELSEWHERE_LOOK: PlatformMarkLook = {
  frame: PlatformMarkFrame.STRONG_SOLID,
  corner: PlatformMarkCorner.LISTED_ELSEWHERE,
  pictureTone: PlatformMarkPictureTone.COLORED,
};

const WAITING_LOOK: PlatformMarkLook = {
  frame: PlatformMarkFrame.DASHED,
  corner: PlatformMarkCorner.CLOCK,
  pictureTone: PlatformMarkPictureTone.GRAY,
};

const ENDED_LOOK: PlatformMarkLook = {
  frame: PlatformMarkFrame.FILLED,
  corner: PlatformMarkCorner.DASH,
  pictureTone: PlatformMarkPictureTone.GRAY,
};

const LOOK_BY_STATE: Readonly<Record<PlatformMarkState, PlatformMarkLook>> = {
  [PlatformMarkState.ON_SALE]: {
    frame: PlatformMarkFrame.SOLID,
    corner: PlatformMarkCorner.CHECK,
    pictureTone: PlatformMarkPictureTone.COLORED,
  },
  [PlatformMarkState.WAITING_FOR_LISTING]: WAITING_LOOK,
  [PlatformMarkState.AWAITING_STOCK]: WAITING_LOOK,
  // Until the listing is withdrawn, somebody may buy it.
  [PlatformMarkState.AWAITING_WITHDRAWAL]: {
    frame: PlatformMarkFrame.SOLID,
    corner: PlatformMarkCorner.CLOCK,
    pictureTone: PlatformMarkPictureTone.COLORED,
  },
  [PlatformMarkState.PAUSED]: {
    frame: PlatformMarkFrame.FILLED,
    corner: PlatformMarkCorner.PAUSE,
    pictureTone: PlatformMarkPictureTone.GRAY,
  },
  [PlatformMarkState.WITHDRAWN]: ENDED_LOOK,
  [PlatformMarkState.SOLD_OUT]: ENDED_LOOK,
  [PlatformMarkState.LISTING_CANDIDATE]: {
    frame: PlatformMarkFrame.DASHED,
    corner: PlatformMarkCorner.NONE,
    pictureTone: PlatformMarkPictureTone.GRAY,
  },
  [PlatformMarkState.NOT_DESTINATION]: {
    frame: PlatformMarkFrame.NONE,
    corner: PlatformMarkCorner.NONE,
    pictureTone: PlatformMarkPictureTone.FAINT,
  },
};

const PICTURE_BY_PLATFORM_CODE: ReadonlyMap<string, PlatformMarkPicture> = new Map([
  ['MERCARI', PlatformMarkPicture.MERCARI],
  ['MERCARI_SHOPS', PlatformMarkPicture.MERCARI],
  ['RAKUMA', PlatformMarkPicture.RAKUMA],
  ['YAHOO_FURIMA', PlatformMarkPicture.YAHOO_FURIMA],
  ['YAHOO_AUCTION', PlatformMarkPicture.YAHOO_AUCTION],
]);
