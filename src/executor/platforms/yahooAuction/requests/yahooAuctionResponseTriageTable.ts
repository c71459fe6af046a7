import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import {
  bodyExcludes,
  bodyIncludes,
  fieldEquals,
  type KnownErrorResponse,
  type PlatformTriageTable,
  ResponseBodyConditionKind,
} from '#executor/platformSessions/triage/platformTriageTable.ts';
import { readRefusalMessageOfInputPage } from '#executor/platforms/yahooAuction/pages/inputPageRefusal.ts';
import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';
import { YAHOO_AUCTION_PLATFORM_CODE, YahooAuctionEndpoint } from './yahooAuctionRequests.ts';

export const SAME_TITLE_AS_LAST_LISTING_REFUSAL_NUMBER = 'E-PLATFORM-503';
export const LISTING_NOT_ACCEPTED_ON_ACCOUNT_SIDE_NUMBER = 'E-PLATFORM-504';

const SAME_TITLE_SENTENCE = 'すでに同じタイトルのオークションが出品されています';
const REFUSAL_BOX_MARK = 'class="decErrorBox"';

const IS_LOGGED_OUT = fieldEquals(['error', 'code'], 'G0001');

const { ALREADY_GONE, AUTHENTICATION, CONTENT_REJECTED, DUPLICATE_SUBMISSION_REFUSED } =
  PlatformResponseMeaning;

const KNOWN_ERROR_RESPONSES: readonly KnownErrorResponse[] = [
  {
    errorNumber: 'E-PLATFORM-034',
    meaning: AUTHENTICATION,
    endpoints: [YahooAuctionEndpoint.OWN_SELLING_LIST, YahooAuctionEndpoint.OWN_SOLD_LIST],
    httpStatuses: [401],
    bodyConditions: [IS_LOGGED_OUT],
    captureSection: 'ログアウトした後の、一覧の読み取り',
  },
  {
    errorNumber: 'E-PLATFORM-035',
    meaning: ALREADY_GONE,
    endpoints: [YahooAuctionEndpoint.CLOSE_PREVIEW, YahooAuctionEndpoint.CLOSE],
    httpStatuses: [400],
    bodyConditions: [fieldEquals(['error', 'code'], 'S5106')],
    captureSection: '終わったオークションの取り消し',
  },
  {
    errorNumber: 'E-PLATFORM-036',
    meaning: ALREADY_GONE,
    endpoints: [YahooAuctionEndpoint.CLOSE_PREVIEW],
    httpStatuses: [404],
    bodyConditions: [fieldEquals(['error'], 'Not Found')],
    captureSection: '無いオークションの取り消しの確認',
  },
  {
    errorNumber: 'E-PLATFORM-037',
    meaning: ALREADY_GONE,
    endpoints: [YahooAuctionEndpoint.PUBLIC_AUCTION_PAGE],
    httpStatuses: [404],
    bodyConditions: [],
    captureSection: '無いオークションのページ',
  },
  {
    errorNumber: 'E-PLATFORM-038',
    meaning: CONTENT_REJECTED,
    endpoints: [YahooAuctionEndpoint.LISTING_PREVIEW],
    httpStatuses: [200],
    bodyConditions: [bodyIncludes(REFUSAL_BOX_MARK), bodyExcludes(SAME_TITLE_SENTENCE)],
    captureSection: '入力画面に戻された、出品の確認',
  },
  {
    errorNumber: SAME_TITLE_AS_LAST_LISTING_REFUSAL_NUMBER,
    meaning: CONTENT_REJECTED,
    endpoints: [YahooAuctionEndpoint.LISTING_PREVIEW],
    httpStatuses: [200],
    bodyConditions: [bodyIncludes(REFUSAL_BOX_MARK), bodyIncludes(SAME_TITLE_SENTENCE)],
    captureSection: '直前の出品と同じ商品名の、出品の確認',
  },
  {
    errorNumber: 'E-PLATFORM-501',
    meaning: DUPLICATE_SUBMISSION_REFUSED,
    endpoints: [YahooAuctionEndpoint.LISTING_SUBMIT],
    httpStatuses: [200],
    bodyConditions: [bodyIncludes(SAME_TITLE_SENTENCE)],
    captureSection: '同じ出品の 2 度目の送信',
  },
  {
    errorNumber: LISTING_NOT_ACCEPTED_ON_ACCOUNT_SIDE_NUMBER,
    meaning: CONTENT_REJECTED,
    endpoints: [YahooAuctionEndpoint.LISTING_SUBMIT],
    httpStatuses: [200],
    bodyConditions: [
      bodyIncludes('出品：商品情報入力</title>'),
      bodyIncludes('一定数を超えたため'),
      bodyExcludes('正しい手順で出品がなされませんでした'),
      bodyExcludes(SAME_TITLE_SENTENCE),
    ],
    captureSection: '出品数の上限に達したアカウントの出品',
    customerGuide:
      '{フリマの名前}側のアカウントの出品数の上限に達したため、出品できませんでした。\n{フリマの名前}で出品中の商品を取り下げる（または売り切る）と、その分だけ出品できるようになります。上限を超えて出品したい場合は、{フリマの名前}で評価数や本人確認などの条件を満たしたうえで、上限の解除を申請してください。',
  },
  {
    errorNumber: 'E-PLATFORM-502',
    meaning: CONTENT_REJECTED,
    endpoints: [YahooAuctionEndpoint.AUCTION_UPDATE_PREVIEW],
    httpStatuses: [200],
    bodyConditions: [
      bodyIncludes('is-error'),
      {
        kind: ResponseBodyConditionKind.BODY_TEXT_INCLUDES,
        includedText: '半角数字で入力してください。',
        isPlatformMessage: true,
      },
    ],
    captureSection: '受け付けられない価格への変更の確認',
  },
];

export const YAHOO_AUCTION_RESPONSE_TRIAGE_TABLE: PlatformTriageTable = {
  platformCode: YAHOO_AUCTION_PLATFORM_CODE,
  endpoints: Object.values(YahooAuctionEndpoint),
  bodyReadings: [
    { errorListPath: ['error'], errorCodePaths: [['code']], platformMessagePaths: [['message']] },
  ],
  platformMessageReadingOfPage: readRefusalMessageOfInputPage,
  knownErrorResponses: KNOWN_ERROR_RESPONSES,
  endedLogin: {
    errorNumber: 'E-PLATFORM-034',
    bodyConditions: [IS_LOGGED_OUT],
    isLoginPage: ({ origin }) => origin === marketplaceOrigins().yahooLogin,
  },
};
