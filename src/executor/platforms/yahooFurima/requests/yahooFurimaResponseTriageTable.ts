import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import {
  fieldEquals,
  fieldIncludes,
  type KnownErrorResponse,
  type PlatformTriageTable,
  type ResponseBodyCondition,
} from '#executor/platformSessions/triage/platformTriageTable.ts';
import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';
import { YAHOO_FURIMA_PLATFORM_CODE, YahooFurimaEndpoint } from './yahooFurimaRequests.ts';

const nameIs = (name: string): ResponseBodyCondition => fieldEquals(['error', 'name'], name);
const codeIs = (code: string): ResponseBodyCondition => fieldEquals(['error', 'code'], code);
const messageHas = (includedText: string) => fieldIncludes(['error', 'message'], includedText);

const {
  IMAGE_UPLOAD,
  ITEM_DELETION,
  ITEM_DETAIL,
  LISTING_CREATION,
  LISTING_CRUMB,
  LISTING_EDIT,
  OWN_SELLING_LIST,
  OWN_SOLD_LIST,
  PUBLIC_ITEM_PAGE,
  USER_SELF,
} = YahooFurimaEndpoint;
const { ALREADY_GONE, AUTHENTICATION, CONTENT_REJECTED, DUPLICATE_SUBMISSION_REFUSED } =
  PlatformResponseMeaning;

const KNOWN_ERROR_RESPONSES: readonly KnownErrorResponse[] = [
  {
    errorNumber: 'E-PLATFORM-028',
    meaning: AUTHENTICATION,
    endpoints: [USER_SELF, OWN_SELLING_LIST, OWN_SOLD_LIST],
    httpStatuses: [401],
    bodyConditions: [nameIs('UnauthorizedError')],
    captureSection: 'ログアウトした後の、ユーザーの情報と一覧の読み取り',
  },
  {
    errorNumber: 'E-PLATFORM-029',
    meaning: AUTHENTICATION,
    endpoints: [IMAGE_UPLOAD],
    httpStatuses: [400],
    bodyConditions: [fieldEquals(['Error', 'Code'], 'IMG_140001')],
    captureSection: 'ログアウトした後の、画像の送信',
  },
  {
    errorNumber: 'E-PLATFORM-030',
    meaning: ALREADY_GONE,
    endpoints: [ITEM_DETAIL],
    httpStatuses: [404],
    bodyConditions: [codeIs('spbfi-0212-03-1000')],
    captureSection: '取り下げた商品の読み取り',
  },
  {
    errorNumber: 'E-PLATFORM-031',
    meaning: CONTENT_REJECTED,
    endpoints: [LISTING_CREATION],
    httpStatuses: [400],
    bodyConditions: [codeIs('spbfi-0214-03-1162')],
    captureSection: '受け付けられない内容の出品',
  },
  {
    errorNumber: 'E-PLATFORM-033',
    meaning: ALREADY_GONE,
    endpoints: [PUBLIC_ITEM_PAGE],
    httpStatuses: [404],
    bodyConditions: [],
    captureSection: '取り下げた商品の公開ページ',
  },
  {
    errorNumber: 'E-PLATFORM-401',
    meaning: DUPLICATE_SUBMISSION_REFUSED,
    endpoints: [LISTING_CREATION],
    httpStatuses: [400],
    bodyConditions: [codeIs('spbfi-0214-03-1140')],
    captureSection: '同じ内容の 2 回目の出品（uuid と crumb は新しい）',
  },
  {
    errorNumber: 'E-PLATFORM-402',
    meaning: CONTENT_REJECTED,
    endpoints: [LISTING_EDIT],
    httpStatuses: [400],
    bodyConditions: [
      codeIs('spbfi-0213-01-0001'),
      messageHas('商品名の文字数が上限を超えています'),
    ],
    captureSection: '長すぎる商品名への編集',
  },
  {
    // Only withdrawing or selling lifts this limit, so waiting would not help.
    errorNumber: 'E-PLATFORM-403',
    meaning: CONTENT_REJECTED,
    endpoints: [LISTING_CREATION],
    httpStatuses: [400],
    bodyConditions: [messageHas('出品の上限に達しています')],
    captureSection: '出品数の上限に達したアカウントの出品',
    customerGuide:
      '{フリマの名前}で出品中の商品を取り下げる（または売り切る）と、その分だけ出品できるようになります。',
  },
  {
    errorNumber: 'E-PLATFORM-404',
    meaning: AUTHENTICATION,
    endpoints: [LISTING_CRUMB, LISTING_CREATION, LISTING_EDIT, ITEM_DELETION],
    httpStatuses: [401],
    bodyConditions: [nameIs('UnauthorizedError')],
    captureSection: 'ログアウトした後の、出品・編集・取り下げ',
    customerGuide:
      '設定の{フリマの名前}で［フリマからログアウト］を押してから、再ログインしてください。\n解決しない場合は、{フリマの名前}のアプリまたはサイトで出品できるかをご確認のうえ、エラー番号（E-PLATFORM-404）を添えてお問い合わせください。',
  },
  {
    errorNumber: 'E-PLATFORM-405',
    meaning: CONTENT_REJECTED,
    endpoints: [LISTING_CREATION, LISTING_EDIT],
    httpStatuses: [400],
    bodyConditions: [messageHas('商品説明の文字数が上限を超えています')],
    captureSection: '長すぎる商品説明の出品と編集',
    customerGuide:
      '商品説明が{フリマの名前}の文字数の上限を超えているため、{フリマの名前}が受け付けませんでした。\n商品の画面で商品説明を短くしてから、再度お試しください。',
  },
  {
    errorNumber: 'E-PLATFORM-406',
    meaning: CONTENT_REJECTED,
    endpoints: [LISTING_CREATION, LISTING_EDIT],
    httpStatuses: [400],
    bodyConditions: [messageHas('画像の枚数上限を超えています')],
    captureSection: '画像が多すぎる出品と編集',
    customerGuide:
      '画像が{フリマの名前}の枚数の上限を超えているため、{フリマの名前}が受け付けませんでした。\n商品の画面で画像を減らしてから、再度お試しください。',
  },
  {
    errorNumber: 'E-PLATFORM-407',
    meaning: CONTENT_REJECTED,
    endpoints: [LISTING_CREATION],
    httpStatuses: [400],
    bodyConditions: [codeIs('spbfw-0214-01-0007'), messageHas('商品状態が不正です')],
    captureSection: '受け付けられない商品の状態の出品',
    customerGuide:
      '選んだ商品の状態を、{フリマの名前}が受け付けませんでした。\n商品の画面で{フリマの名前}の商品の状態を選び直してから、再度出品してください。',
  },
  {
    errorNumber: 'E-PLATFORM-408',
    meaning: CONTENT_REJECTED,
    endpoints: [LISTING_CREATION],
    httpStatuses: [400],
    bodyConditions: [messageHas('本人確認書類のアップロードが必要です')],
    captureSection: '本人確認が済んでいないアカウントの出品',
    customerGuide:
      '{フリマの名前}から本人確認書類の提出を求められているため、出品できませんでした（Selvio では手続きできません）。\n{フリマの名前}のアプリまたはサイトで手続きを済ませてから、再度出品してください。',
  },
  {
    errorNumber: 'E-PLATFORM-409',
    meaning: CONTENT_REJECTED,
    endpoints: [LISTING_CREATION],
    httpStatuses: [400],
    bodyConditions: [messageHas('ハッシュタグに入力できない文字が含まれています')],
    captureSection: '使えない文字のあるハッシュタグの出品',
    customerGuide:
      'Selvio が商品名から自動で付けるハッシュタグに、{フリマの名前}で使えない文字が含まれていたため、{フリマの名前}が受け付けませんでした。\n商品名の記号を減らしてから再度出品し、解決しない場合はエラー番号（E-PLATFORM-409）を添えてお問い合わせください。',
  },
];

export const YAHOO_FURIMA_RESPONSE_TRIAGE_TABLE: PlatformTriageTable = {
  platformCode: YAHOO_FURIMA_PLATFORM_CODE,
  endpoints: Object.values(YahooFurimaEndpoint),
  bodyReadings: [
    { errorListPath: ['error'], errorCodePaths: [['code']], platformMessagePaths: [['message']] },
    // The image upload tells its errors in a form of its own.
    { errorListPath: ['Error'], errorCodePaths: [['Code']], platformMessagePaths: [['Message']] },
  ],
  knownErrorResponses: KNOWN_ERROR_RESPONSES,
  endedLogin: {
    errorNumber: 'E-PLATFORM-028',
    bodyConditions: [nameIs('UnauthorizedError')],
    isLoginPage: ({ origin }) => origin === marketplaceOrigins().yahooLogin,
  },
};
