import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import {
  fieldEquals,
  fieldIncludes,
  type KnownErrorResponse,
  type PlatformTriageTable,
  type ResponseBodyCondition,
} from '#executor/platformSessions/triage/platformTriageTable.ts';
import { MERCARI_SHOPS_PLATFORM_CODE, MercariShopsEndpoint } from './mercariShopsEndpoint.ts';

const {
  CREATE_IMAGE_ASSET,
  CREATE_PRODUCT,
  CREATE_PRODUCT_DRAFT,
  EDIT_PRODUCT_PAGE,
  ENCODED_SALES_REPORT,
  OWN_SHOPS,
  SELLER_SHOP_PRODUCTS_PAGE,
  SHOP_ORDERS_PAGE,
  UPDATE_PRODUCT_V2,
} = MercariShopsEndpoint;
const { ALREADY_GONE, AUTHENTICATION, CONTENT_REJECTED, PLATFORM_ERROR, VERSION_CHANGED } =
  PlatformResponseMeaning;
const EVERY_ENDPOINT = Object.values(MercariShopsEndpoint);

const codeIs = (code: string): ResponseBodyCondition =>
  fieldEquals(['errors', 'extensions', 'code'], code);
const violationIs = (type: string): ResponseBodyCondition =>
  fieldEquals(['errors', 'extensions', 'details', 'violations', 'type'], type);
const messageHas = (includedText: string) => fieldIncludes(['errors', 'message'], includedText);

const IS_LOGGED_OUT = [
  codeIs('UNAUTHENTICATED'),
  fieldEquals(['errors', 'message'], 'anonymous PAT not allowed'),
] as const;

type Row = readonly [
  threeDigits: string,
  meaning: PlatformResponseMeaning,
  endpoints: readonly MercariShopsEndpoint[],
  httpStatus: number,
  bodyConditions: readonly ResponseBodyCondition[],
  captureSection: string,
  customerGuide?: string,
];

const ROWS: readonly Row[] = [
  [
    '013',
    AUTHENTICATION,
    [OWN_SHOPS, SHOP_ORDERS_PAGE, EDIT_PRODUCT_PAGE, SELLER_SHOP_PRODUCTS_PAGE],
    200,
    IS_LOGGED_OUT,
    '読み取り: ログアウト後',
  ],
  [
    '014',
    ALREADY_GONE,
    [EDIT_PRODUCT_PAGE],
    200,
    [messageHas('FAILED_PRECONDITION: 5001: no permission to display product')],
    '商品の読み取り: このショップに表示されない商品',
  ],
  [
    '015',
    ALREADY_GONE,
    [EDIT_PRODUCT_PAGE],
    200,
    [messageHas('NOT_FOUND: product not found')],
    '商品の読み取り: 無い商品',
  ],
  [
    '016',
    CONTENT_REJECTED,
    [CREATE_PRODUCT],
    200,
    [messageHas('FAILED_PRECONDITION: 5004: sku code already exists')],
    '商品の作成: SKU コードの重複',
  ],
  [
    '017',
    CONTENT_REJECTED,
    [UPDATE_PRODUCT_V2],
    200,
    [messageHas('You cannot change the price while dual price exists')],
    '商品の更新: タイムセール中の価格の変更',
  ],
  [
    '018',
    CONTENT_REJECTED,
    [CREATE_PRODUCT_DRAFT, CREATE_PRODUCT],
    200,
    [messageHas('FAILED_PRECONDITION: 0: '), violationIs('INVALID_REQUEST_PARAMETER')],
    '商品の下書きと作成: 受け取られない内容',
  ],
  [
    '019',
    CONTENT_REJECTED,
    [CREATE_PRODUCT],
    200,
    [messageHas('FAILED_PRECONDITION: 0: '), violationIs('INVALID_PRODUCT_CATEGORY_MASTER')],
    '商品の作成: 受け取られないカテゴリ',
  ],
  ['020', PLATFORM_ERROR, EVERY_ENDPOINT, 403, [], 'すべて: 手前の防御による拒否'],
  ['021', PLATFORM_ERROR, EVERY_ENDPOINT, 503, [], 'すべて: サービスの停止'],
  [
    '022',
    VERSION_CHANGED,
    [UPDATE_PRODUCT_V2],
    200,
    [
      messageHas('FAILED_PRECONDITION: 0: snapshot id does not match'),
      violationIs('PRODUCT_DIFFERENCE_FOUND'),
    ],
    '商品の更新: 読んだ後に変わった商品',
  ],
  [
    '201',
    CONTENT_REJECTED,
    [UPDATE_PRODUCT_V2],
    200,
    [messageHas('name error: out of range product name error')],
    '商品の更新: 130 文字を超える商品名',
  ],
  [
    '202',
    CONTENT_REJECTED,
    [UPDATE_PRODUCT_V2],
    200,
    [messageHas('description error: out of range product description error')],
    '商品の更新: 3,000 文字を超える説明',
  ],
  [
    '203',
    CONTENT_REJECTED,
    [UPDATE_PRODUCT_V2],
    200,
    [messageHas('optionTypes error: out of length product optionTypes error: 0')],
    '商品の更新: 種類が無くなるバリエーション',
  ],
  [
    '204',
    CONTENT_REJECTED,
    [UPDATE_PRODUCT_V2],
    200,
    [messageHas('empty option name')],
    '商品の更新: 名前の無いバリエーション',
  ],
  [
    '205',
    CONTENT_REJECTED,
    [CREATE_IMAGE_ASSET],
    400,
    [
      codeIs('BAD_REQUEST'),
      messageHas(
        'This operation has been blocked as a potential Cross-Site Request Forgery (CSRF)',
      ),
    ],
    '画像の送信: 偽の要求を防ぐ仕組みによる拒否',
    [
      '{フリマの名前}の仕様の変更により、商品の画像を送信できなかったため、{フリマの名前}への出品や内容の反映ができませんでした。',
      'Selvio を最新のバージョンに更新してから、再度お試しください。',
      '解決しない場合は、エラー番号（E-PLATFORM-205）を添えてお問い合わせください。',
    ].join('\n'),
  ],
  [
    '250',
    PLATFORM_ERROR,
    [ENCODED_SALES_REPORT],
    200,
    [messageHas('FAILED_PRECONDITION: GetSalesReportUrl failed to detect encoding')],
    '売上レポート: 作成中',
  ],
];

export const MERCARI_SHOPS_RESPONSE_TRIAGE_TABLE: PlatformTriageTable = {
  platformCode: MERCARI_SHOPS_PLATFORM_CODE,
  endpoints: EVERY_ENDPOINT,
  bodyReadings: [
    {
      errorListPath: ['errors'],
      errorCodePaths: [['extensions', 'code']],
      platformMessagePaths: [['extensions', 'localizedMessage'], ['message']],
      detailMessagePaths: [['message']],
    },
  ],
  knownErrorResponses: ROWS.map(knownErrorResponseOf),
  endedLogin: { errorNumber: 'E-PLATFORM-013', bodyConditions: IS_LOGGED_OUT },
};

function knownErrorResponseOf([
  threeDigits,
  meaning,
  endpoints,
  httpStatus,
  bodyConditions,
  captureSection,
  customerGuide,
]: Row): KnownErrorResponse {
  return {
    errorNumber: `E-PLATFORM-${threeDigits}`,
    meaning,
    endpoints,
    httpStatuses: [httpStatus],
    bodyConditions,
    captureSection,
    ...(customerGuide !== undefined && { customerGuide }),
  };
}
