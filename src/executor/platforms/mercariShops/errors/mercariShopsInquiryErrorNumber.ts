import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';
import { MERCARI_SHOPS_PROGRAM_FAULT_GUIDE } from './mercariShopsAdapterErrorNumber.ts';

export const MercariShopsInquiryErrorNumber = {
  INQUIRY_ID_EMPTY: {
    number: 'E-ADAPTER-220',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: '問い合わせの読み取りか返信に、空の問い合わせ id が渡された',
    howToFix:
      '空の id は断られるか、別の問い合わせに届く。受信箱の threadTarget.externalInquiryId をそのまま渡し、画面からの依頼の形の確かめでも空を通さない',
    customerGuide: MERCARI_SHOPS_PROGRAM_FAULT_GUIDE,
  },
  INBOX_VIEW_POSITION_EMPTY: {
    number: 'E-ADAPTER-221',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: '受信箱の表示に、続きの位置として空の文字が渡された',
    howToFix:
      '空の位置は最初のページをもう一度読み、同じ問い合わせが 2 度並ぶ。最新のページは null を、続きは前の nextPagePosition をそのまま渡す',
    customerGuide: MERCARI_SHOPS_PROGRAM_FAULT_GUIDE,
  },
  REPLY_SENDING_ID_EMPTY: {
    number: 'E-ADAPTER-222',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: '問い合わせの返信に、空の送信 id が渡された',
    howToFix:
      '空の id では、別々の返信が同じものとして扱われる。画面が決めた送信 id をそのまま渡す',
    customerGuide: MERCARI_SHOPS_PROGRAM_FAULT_GUIDE,
  },
} as const satisfies Readonly<Record<string, ErrorNumberEntry>>;
