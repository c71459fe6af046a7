import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import {
  bodyEquals,
  bodyExcludes,
  bodyIncludes,
  type KnownErrorResponse,
  type PlatformTriageTable,
} from '#executor/platformSessions/triage/platformTriageTable.ts';
import { RAKUMA_LOGIN_PAGE_PATH_PATTERN } from './rakumaAddresses.ts';

/** Names each request to Rakuma, also in the clues of failures. */
export enum RakumaEndpoint {
  MYPAGE = 'GET mypage',
  SELLING_LIST = 'GET ajax/item/selling',
  TRADING_LIST = 'GET ajax/item/trading',
  SOLD_LIST = 'GET ajax/item/sold',
  DRAFT_LIST = 'GET ajax/item/draft_list',
  PUBLIC_ITEM_PAGE = 'GET 商品ページ/{hash}',
  PUBLIC_ITEM_PAGE_IN_RECONCILE = 'GET 商品ページ/{hash} 照合の個別照会',
  PUBLIC_ITEM_PAGE_AFTER_ENDING = 'GET 商品ページ/{hash} 終えた後の確かめ',
  SALE_DETAIL = 'GET 販売管理/v2/sale/item',
  SALES_RESULTS = 'GET 販売管理/v2/sales_results',
  LISTING_CREATION = 'POST item/new',
  IMAGE_UPLOAD = 'POST item/new tempImgId',
  LISTING_EDIT = 'POST item/{hash}/edit',
  ITEM_DELETION = 'POST item/{hash} _method=delete',
  DRAFT_DELETION = 'POST drafts/{draft hash} _method=delete',
  DRAFT_PUBLISHING = 'POST drafts/{draft hash}/edit',
  TOP_PAGE = 'GET / csrf-token',
  IMAGE_CATEGORY_INFERENCE = 'POST api/image_recognition/product_suggestions',
  TRADE_NOTIFICATIONS = 'GET notification/trade',
  TRADE_PAGE = 'GET transaction',
  TRADE_MESSAGE_FORM_PAGE = 'GET transaction 取引メッセージを送る前',
  ORIGINAL_IMAGE = 'GET 画像/img/{item}/original/{image}',
}

/** Also told when a page that was opened for a script is the login page. */
export const RAKUMA_LOGIN_ENDED_ERROR_NUMBER = 'E-PLATFORM-023';

/** Also told when the comment posting meets hidden messages. */
export const RAKUMA_TRADE_MESSAGES_HIDDEN_ERROR_NUMBER = 'E-PLATFORM-343';

const IS_LOGGED_OUT = bodyEquals('会員登録かログインが必要です');
const REFUSED = '"isSuccessful":false';
const DUPLICATE = '"errorCode":"E20004"';

const {
  IMAGE_UPLOAD,
  ITEM_DELETION,
  LISTING_CREATION,
  LISTING_EDIT,
  MYPAGE,
  PUBLIC_ITEM_PAGE_AFTER_ENDING,
  PUBLIC_ITEM_PAGE_IN_RECONCILE,
  SELLING_LIST,
  SOLD_LIST,
  TRADE_MESSAGE_FORM_PAGE,
  TRADING_LIST,
} = RakumaEndpoint;
const {
  ALREADY_GONE,
  AUTHENTICATION,
  CONTENT_REJECTED,
  DUPLICATE_SUBMISSION_REFUSED,
  LISTING_STATE_CHANGED,
  PLATFORM_ERROR,
} = PlatformResponseMeaning;

const KNOWN_ERROR_RESPONSES: readonly KnownErrorResponse[] = [
  {
    errorNumber: RAKUMA_LOGIN_ENDED_ERROR_NUMBER,
    meaning: AUTHENTICATION,
    endpoints: [MYPAGE],
    httpStatuses: [302],
    bodyConditions: [],
    redirectLocationIncludes: '/users/sign_in',
    captureSection: 'マイページをログインせずに開いたとき',
  },
  {
    errorNumber: 'E-PLATFORM-024',
    meaning: AUTHENTICATION,
    endpoints: [TRADING_LIST, SOLD_LIST],
    httpStatuses: [401],
    bodyConditions: [IS_LOGGED_OUT],
    captureSection: '取引中と売却済みの一覧をログインせずに読んだとき',
  },
  {
    errorNumber: 'E-PLATFORM-025',
    meaning: PLATFORM_ERROR,
    endpoints: [SELLING_LIST, TRADING_LIST, SOLD_LIST],
    httpStatuses: [200],
    bodyConditions: [bodyEquals('')],
    captureSection: '一覧が空の本文で返ったとき',
  },
  {
    errorNumber: 'E-PLATFORM-026',
    meaning: CONTENT_REJECTED,
    endpoints: [LISTING_CREATION, LISTING_EDIT],
    httpStatuses: [200],
    bodyConditions: [bodyIncludes(REFUSED), bodyExcludes(DUPLICATE)],
    captureSection: '出品の内容が断られたとき',
  },
  {
    errorNumber: 'E-PLATFORM-027',
    meaning: ALREADY_GONE,
    endpoints: [ITEM_DELETION],
    httpStatuses: [404],
    bodyConditions: [],
    captureSection: 'もう無い出品を削除したとき',
  },
  {
    errorNumber: 'E-PLATFORM-341',
    meaning: ALREADY_GONE,
    endpoints: [PUBLIC_ITEM_PAGE_IN_RECONCILE],
    httpStatuses: [404],
    bodyConditions: [],
    captureSection: '照合で見た商品ページが無いとき',
  },
  {
    errorNumber: 'E-PLATFORM-342',
    meaning: ALREADY_GONE,
    endpoints: [PUBLIC_ITEM_PAGE_AFTER_ENDING],
    httpStatuses: [404],
    bodyConditions: [bodyIncludes('お探しのページは見つかりませんでした')],
    captureSection: '削除した後の商品ページ',
  },
  {
    errorNumber: 'E-PLATFORM-301',
    meaning: PLATFORM_ERROR,
    endpoints: [IMAGE_UPLOAD],
    httpStatuses: [200],
    bodyConditions: [bodyEquals('')],
    captureSection: '写真の送信が空の本文で返ったとき',
  },
  {
    errorNumber: 'E-PLATFORM-302',
    meaning: CONTENT_REJECTED,
    endpoints: [IMAGE_UPLOAD],
    httpStatuses: [200],
    bodyConditions: [bodyIncludes(REFUSED)],
    captureSection: '写真が断られたとき',
  },
  {
    errorNumber: 'E-PLATFORM-303',
    meaning: DUPLICATE_SUBMISSION_REFUSED,
    endpoints: [LISTING_CREATION],
    httpStatuses: [200],
    bodyConditions: [bodyIncludes(DUPLICATE)],
    captureSection: '同じ写真の ID で 2 回目の出品を送ったとき',
  },
  {
    errorNumber: RAKUMA_TRADE_MESSAGES_HIDDEN_ERROR_NUMBER,
    meaning: LISTING_STATE_CHANGED,
    endpoints: [TRADE_MESSAGE_FORM_PAGE],
    httpStatuses: [200],
    bodyConditions: [bodyIncludes('取引メッセージを非公開にしました。')],
    captureSection: '終わってから 7 日を過ぎた取引のページ',
  },
  {
    errorNumber: 'E-PLATFORM-344',
    meaning: ALREADY_GONE,
    endpoints: [TRADE_MESSAGE_FORM_PAGE],
    httpStatuses: [404],
    bodyConditions: [bodyIncludes('class="not-found-message')],
    captureSection: 'キャンセルされた取引のページ',
  },
];

export const RAKUMA_RESPONSE_TRIAGE_TABLE: PlatformTriageTable = {
  platformCode: 'RAKUMA',
  endpoints: Object.values(RakumaEndpoint),
  bodyReadings: [{ errorListPath: ['error'], errorCodePaths: [], platformMessagePaths: [[]] }],
  knownErrorResponses: KNOWN_ERROR_RESPONSES,
  endedLogin: {
    errorNumber: RAKUMA_LOGIN_ENDED_ERROR_NUMBER,
    bodyConditions: [IS_LOGGED_OUT],
    isLoginPage: ({ pathname }) => RAKUMA_LOGIN_PAGE_PATH_PATTERN.test(pathname),
  },
};
