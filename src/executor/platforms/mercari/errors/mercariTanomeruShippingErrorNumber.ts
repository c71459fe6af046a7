import { PROGRAM_FAULT_CUSTOMER_GUIDE } from '#executor/platformSessions/errors/adapterCustomerGuides.ts';
import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';

export const MercariTanomeruShippingErrorNumber = {
  /** Retired: never raised, and its number is not used again. */
  SHIPPING_FEE_NOT_IN_MASTER: {
    number: 'E-ADAPTER-130',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: '廃止した番号（たのメル便のサイズの送料が一覧に無い）',
    howToFix: 'E-ADAPTER-131 から E-ADAPTER-135 を見る',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  TANOMERU_SHIPPING_CLASS_NOT_CHOSEN: {
    number: 'E-ADAPTER-131',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      '配送方法がたのメル便で、サイズが選ばれていない（{shippingClassId}）ので、メルカリに送らなかった',
    howToFix: 'お客様に、商品の画面でサイズを選んでもらう',
    customerGuide:
      '未確定: {フリマの名前}の配送方法が「梱包・発送たのメル便」で、サイズが選ばれていないため、{フリマの名前}に送りませんでした。\n商品の画面の{フリマの名前}の欄で「たのメル便のサイズ」を選んで保存してください。\n解決しない場合は、エラー番号（E-ADAPTER-131）を添えてお問い合わせください。',
  },
  TANOMERU_PRICE_BELOW_SHIPPING_FEE: {
    number: 'E-ADAPTER-132',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened: '価格 {price} から送料 {shippingFee} を引くと 300 に足りない',
    howToFix: 'お客様に、価格を {minimumPrice} 以上にするか、小さいサイズを選んでもらう',
    customerGuide:
      '未確定: 梱包・発送たのメル便は、価格が送料に対して低すぎるため、{フリマの名前}に送りませんでした。\n価格を上げるか、小さいサイズを選んで保存してください。\n解決しない場合は、エラー番号（E-ADAPTER-132）を添えてお問い合わせください。',
  },
  TANOMERU_SHIPPING_CLASS_MASTER_NOT_READ: {
    number: 'E-ADAPTER-133',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      'たのメル便のサイズの一覧を、実行器を組むときにも、この出品・編集の前にもサーバから読めなかった',
    howToFix: 'サーバの一覧の受け口を確かめる。ほかの配送方法とほかのフリマは送っている',
    customerGuide:
      '未確定: たのメル便のサイズの一覧を Selvio のサーバから読めなかったため、メルカリに送りませんでした。しばらくすると、自動で再度送ります。続く場合は、エラー番号（E-ADAPTER-133）を添えてお問い合わせください。',
  },
  TANOMERU_SHIPPING_CLASS_NOT_IN_MASTER: {
    number: 'E-ADAPTER-134',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened: '送るたのメル便のサイズ {shippingClassId} の送料が、サイズの一覧に無い',
    howToFix: 'お客様にサイズを選び直してもらう。選べるサイズなら、サーバの一覧に送料を足す',
    customerGuide:
      '未確定: 選ばれているたのメル便のサイズが、Selvio のサイズの一覧にないため、{フリマの名前}に送りませんでした。\n商品の画面の{フリマの名前}の欄で「たのメル便のサイズ」を選び直して保存してください。\n解決しない場合は、エラー番号（E-ADAPTER-134）を添えてお問い合わせください。',
  },
  LISTED_TANOMERU_SHIPPING_CLASS_NOT_IN_MASTER: {
    number: 'E-ADAPTER-135',
    category: ErrorCategory.PLATFORM_RESPONSE_IRREGULARITY,
    whatHappened:
      '出品中のたのメル便のサイズ {shippingClassId} の送料がサイズの一覧に無く、価格も送らないので、送料を含む価格を組み直せない（items/edit は送っていない）',
    howToFix: 'サーバのサイズの一覧に、このサイズの送料を足す',
    customerGuide:
      '未確定: {フリマの名前}で出品中のたのメル便のサイズが、Selvio のサイズの一覧にないため、価格を確かめられず、{フリマの名前}に送りませんでした。\nお手数ですが、エラー番号（E-ADAPTER-135）を添えてお問い合わせください。',
  },
} as const satisfies Record<string, ErrorNumberEntry>;
