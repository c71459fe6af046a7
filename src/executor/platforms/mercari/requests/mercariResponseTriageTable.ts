import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import {
  fieldEquals,
  fieldIncludes,
  type KnownErrorResponse,
  type PlatformTriageTable,
  type ResponseBodyCondition,
  ResponseBodyConditionKind,
} from '#executor/platformSessions/triage/platformTriageTable.ts';
import { MERCARI_PLATFORM_CODE, MercariEndpoint } from './mercariRequests.ts';

const errorIs = (code: string): ResponseBodyCondition => fieldEquals(['errors', 'code'], code);
const errorMessageHas = (includedText: string) =>
  fieldIncludes(['errors', 'message'], includedText);
const tokenIs = (unauthenticatedType: string): ResponseBodyCondition =>
  fieldEquals(['details', 'unauthenticatedInfo', 'unauthenticatedType'], unauthenticatedType);

const IS_UNAUTHENTICATED = fieldEquals(['code'], 16);
const SENDER_NAME_TOO_LONG = '姓・名は合わせて';

const {
  BUNDLE_ACCEPT,
  COMMENT_ADD,
  ITEM_DETAIL,
  ITEM_STATUS_UPDATE,
  LISTING_CREATION,
  LISTING_EDIT,
  PHOTO_UPLOAD,
  SEARCH,
  USER_PROFILE,
} = MercariEndpoint;
const {
  ACCOUNT_LISTING_LIMIT_REACHED,
  ALREADY_GONE,
  ALREADY_SOLD,
  AUTHENTICATION,
  CONTENT_REJECTED,
  DUPLICATE_SUBMISSION_REFUSED,
  LISTING_STATE_CHANGED,
  PLATFORM_ERROR,
  WARNING,
} = PlatformResponseMeaning;

type Row = readonly [
  threeDigits: string,
  meaning: PlatformResponseMeaning,
  endpoints: readonly MercariEndpoint[],
  httpStatuses: readonly number[],
  bodyConditions: readonly ResponseBodyCondition[],
  captureSection: string,
  customerGuide?: string,
];

const ROWS: readonly Row[] = [
  ['004', AUTHENTICATION, [PHOTO_UPLOAD], [401], [IS_UNAUTHENTICATED], '写真の送信: ログアウト後'],
  [
    '006',
    PLATFORM_ERROR,
    [ITEM_DETAIL, SEARCH],
    [403],
    [fieldEquals(['error_code'], 1010)],
    '商品と検索の読み取り: メルカリ側の拒否',
  ],
  [
    '007',
    ALREADY_SOLD,
    [ITEM_STATUS_UPDATE],
    [400],
    [errorIs('Bad Request'), errorMessageHas('既に購入されている')],
    '出品の状態の変更: 売れた商品',
  ],
  [
    '008',
    ALREADY_GONE,
    [ITEM_DETAIL],
    [403],
    [errorIs('InvisibleItemException'), fieldEquals(['meta', 'sub_error_code'], '404')],
    '商品の読み取り: 無い商品',
  ],
  [
    '009',
    ALREADY_GONE,
    [ITEM_DETAIL],
    [403],
    [errorIs('InvisibleItemException'), fieldEquals(['meta', 'sub_error_code'], '410')],
    '商品の読み取り: 消された商品',
  ],
  [
    '010',
    CONTENT_REJECTED,
    [LISTING_CREATION, LISTING_EDIT],
    [400],
    [
      errorIs('ValidationException'),
      {
        kind: ResponseBodyConditionKind.BODY_TEXT_EXCLUDES,
        excludedText: SENDER_NAME_TOO_LONG,
      },
    ],
    '出品と編集: 入力の誤り',
  ],
  [
    '011',
    CONTENT_REJECTED,
    [LISTING_CREATION, LISTING_EDIT],
    [404],
    [errorIs('RecordNotFoundException')],
    '出品と編集: 発送元の住所が無い',
    '{フリマの名前}の住所一覧に発送元住所が登録されているかを確かめてから、再度出品してください（梱包・発送たのメル便は、登録した住所から集荷します）。\n解決しない場合は、エラー番号（E-PLATFORM-011）を添えてお問い合わせください。',
  ],
  [
    '012',
    WARNING,
    [LISTING_CREATION, LISTING_EDIT],
    [200, 400],
    [errorIs('ItemCreationWarningException')],
    '出品と編集: 警告',
  ],
  [
    '101',
    CONTENT_REJECTED,
    [LISTING_CREATION, LISTING_EDIT],
    [400],
    [errorIs('NotSelectableShippingMethodException')],
    '出品と編集: 選べない配送方法',
  ],
  [
    '102',
    CONTENT_REJECTED,
    [LISTING_CREATION, LISTING_EDIT],
    [400],
    [errorIs('NonAnonymousShippingTnsException')],
    '出品と編集: 匿名でない配送方法',
  ],
  [
    '103',
    AUTHENTICATION,
    [LISTING_CREATION],
    [401],
    [IS_UNAUTHENTICATED, tokenIs('INVALID_TOKEN')],
    '出品: 無効なトークン',
  ],
  [
    '104',
    AUTHENTICATION,
    [LISTING_CREATION],
    [401],
    [IS_UNAUTHENTICATED, tokenIs('EXPIRED_TOKEN')],
    '出品: 期限の切れたトークン',
  ],
  [
    '105',
    DUPLICATE_SUBMISSION_REFUSED,
    [LISTING_CREATION, BUNDLE_ACCEPT],
    [409],
    [errorIs('ExhibitDuplicateException')],
    '出品: 同じ出品の 2 回目の送信',
  ],
  [
    '106',
    AUTHENTICATION,
    [USER_PROFILE],
    [401],
    [IS_UNAUTHENTICATED],
    'プロフィールの読み取り: ログアウト後',
  ],
  [
    '107',
    CONTENT_REJECTED,
    [LISTING_CREATION, LISTING_EDIT],
    [400],
    [
      errorIs('ValidationException'),
      {
        kind: ResponseBodyConditionKind.BODY_TEXT_INCLUDES,
        includedText: SENDER_NAME_TOO_LONG,
      },
    ],
    '出品と編集: 発送元の氏名が長い',
    '{フリマの名前}に登録している発送元住所の氏名（姓・名）が長いため、出品できませんでした（Selvio のアカウント名ではありません）。\n{フリマの名前}の住所一覧でこの住所の氏名を短くしてから、再度出品してください。\n解決しない場合は、エラー番号（E-PLATFORM-107）を添えてお問い合わせください。',
  ],
  [
    '108',
    ACCOUNT_LISTING_LIMIT_REACHED,
    [LISTING_CREATION],
    [400],
    [errorIs('BadSellerException'), errorMessageHas('一定期間の出品数上限に達した')],
    '出品: 出品数の上限',
    'これは{フリマの名前}のアカウントの出品数の上限で、Selvio では変えられません。\n{フリマの名前}で出品できる状態に戻るまで時間をおいてから、再度出品してください。\n同じアカウントの残りの出品は、しばらくすると、Selvio が出品できるかを確かめて、順に出品します。',
  ],
  [
    '109',
    CONTENT_REJECTED,
    [LISTING_CREATION, LISTING_EDIT, ITEM_STATUS_UPDATE],
    [400, 403],
    [errorIs('ACLException'), errorMessageHas('【制限されている機能】')],
    '出品・編集・状態の変更: 利用制限',
    'これは{フリマの名前}側の利用制限で、Selvio では解除できません。\n{フリマの名前}のお知らせで、制限の内容をご確認ください。',
  ],
  [
    '117',
    CONTENT_REJECTED,
    [LISTING_CREATION, LISTING_EDIT],
    [400, 403],
    [errorIs('InvalidShippingMethod'), errorMessageHas('あんしん鑑定')],
    '出品と編集: あんしん鑑定の配送方法',
    'あんしん鑑定を付けた出品は、らくらくメルカリ便かゆうゆうメルカリ便でしか出品できません。\n商品の画面で{フリマの名前}の配送方法を選び直してから、再度お試しください。',
  ],
  [
    '140',
    ALREADY_GONE,
    [ITEM_DETAIL],
    [200],
    [fieldEquals(['data', 'status'], 'cancel')],
    '商品の読み取り: 取り下げた商品',
  ],
  [
    '062',
    LISTING_STATE_CHANGED,
    [COMMENT_ADD],
    [400],
    [errorIs('CommentInvalidItemStatusException')],
    'コメントの送信: 出品中でない商品',
  ],
  [
    '063',
    ALREADY_GONE,
    [COMMENT_ADD],
    [404],
    [errorIs('RecordNotFoundException')],
    'コメントの送信: 無い商品',
  ],
  [
    '064',
    CONTENT_REJECTED,
    [COMMENT_ADD],
    [400],
    [errorIs('ValidationException')],
    'コメントの送信: 本文の誤り',
  ],
  [
    '065',
    CONTENT_REJECTED,
    [COMMENT_ADD],
    [400],
    [errorIs('InvalidArgument')],
    'コメントの送信: 引数の誤り',
  ],
];

export const MERCARI_RESPONSE_TRIAGE_TABLE: PlatformTriageTable = {
  platformCode: MERCARI_PLATFORM_CODE,
  endpoints: Object.values(MercariEndpoint),
  bodyReadings: [
    { errorListPath: ['errors'], errorCodePaths: [['code']], platformMessagePaths: [['message']] },
    {
      errorListPath: [],
      errorCodePaths: [['code'], ['error_code']],
      platformMessagePaths: [['message'], ['title'], ['localizedMessage']],
    },
  ],
  knownErrorResponses: ROWS.map(knownErrorResponseOf),
  endedLogin: { errorNumber: 'E-PLATFORM-106', bodyConditions: [IS_UNAUTHENTICATED] },
};

function knownErrorResponseOf([
  threeDigits,
  meaning,
  endpoints,
  httpStatuses,
  bodyConditions,
  captureSection,
  customerGuide,
]: Row): KnownErrorResponse {
  return {
    errorNumber: `E-PLATFORM-${threeDigits}`,
    meaning,
    endpoints,
    httpStatuses,
    bodyConditions,
    captureSection,
    ...(customerGuide !== undefined && { customerGuide }),
  };
}
