import * as z from 'zod/mini';
import { listOf, openChoice, type RecordOf, record } from '#shared/serverClient/serverRecords.ts';

/** The place of the product screen where something is set. */
export enum NeedsSettingDestinationKind {
  PLATFORM_LISTING_FIELDS = 'PLATFORM_LISTING_FIELDS',
  PLATFORM_CATEGORY_ATTRIBUTES = 'PLATFORM_CATEGORY_ATTRIBUTES',
  PLATFORM_PRICE = 'PLATFORM_PRICE',
  VARIATION_PRICES = 'VARIATION_PRICES',
  PLATFORM_SHIPPING = 'PLATFORM_SHIPPING',
  PRODUCT_CONDITION = 'PRODUCT_CONDITION',
  PRODUCT_CONTENT = 'PRODUCT_CONTENT',
  PLATFORM_SECTION = 'PLATFORM_SECTION',
}

export type NeedsSettingDestination = {
  readonly kind: NeedsSettingDestinationKind;
  readonly platformCode: string;
};

/** What keeps a product's listing from being listed or from taking over the product's content. */
export enum NeedsSettingReason {
  PRICES_DIFFER_ON_SAME_PRICE_PAGE = 'PRICES_DIFFER_ON_SAME_PRICE_PAGE',
  CONDITION_NOT_ACCEPTED = 'CONDITION_NOT_ACCEPTED',
  REQUIRED_CATEGORY_ATTRIBUTE_MISSING = 'REQUIRED_CATEGORY_ATTRIBUTE_MISSING',
  REQUIRED_LISTING_FIELD_MISSING = 'REQUIRED_LISTING_FIELD_MISSING',
  SHIPPING_METHOD_REQUIRED_FIELD_MISSING = 'SHIPPING_METHOD_REQUIRED_FIELD_MISSING',
  LISTING_FIELD_VALUE_NOT_CHOOSABLE = 'LISTING_FIELD_VALUE_NOT_CHOOSABLE',
  PRODUCT_NAME_EMPTY = 'PRODUCT_NAME_EMPTY',
  DESCRIPTION_EMPTY = 'DESCRIPTION_EMPTY',
  PRICE_BELOW_PLATFORM_MINIMUM = 'PRICE_BELOW_PLATFORM_MINIMUM',
  SHIPPING_SETTING_MISSING = 'SHIPPING_SETTING_MISSING',
  SHIPPING_SETTING_UNKNOWN_ON_PAGE = 'SHIPPING_SETTING_UNKNOWN_ON_PAGE',
  SHIPPING_METHOD_NOT_USABLE_WITH_PAYER = 'SHIPPING_METHOD_NOT_USABLE_WITH_PAYER',
  PLATFORM_DEFAULT_SHIPPING_METHOD_NOT_USABLE_WITH_PAYER = 'PLATFORM_DEFAULT_SHIPPING_METHOD_NOT_USABLE_WITH_PAYER',
}

export enum NeedsSettingKind {
  LISTING_TASK_MISSING_REQUIRED_FIELDS = 'LISTING_TASK_MISSING_REQUIRED_FIELDS',
  PAGE_CONTENT_NOT_SENDABLE = 'PAGE_CONTENT_NOT_SENDABLE',
  UNLISTED_CONTENT_NOT_SENDABLE = 'UNLISTED_CONTENT_NOT_SENDABLE',
}

export enum NeedsSettingSubjectKind {
  LISTING_TASK = 'LISTING_TASK',
  LISTING_PAGE = 'LISTING_PAGE',
  LISTING_SWITCH = 'LISTING_SWITCH',
}

/** Null stands for a word that this version does not know. */
export const needsSetting = record(
  {
    kind: openChoice(NeedsSettingKind),
    subjectKind: openChoice(NeedsSettingSubjectKind),
    subjectId: z.int(),
    reasons: listOf(openChoice(NeedsSettingReason)),
    serverKindText: z.string(),
    serverReasonTexts: listOf(z.string()),
  },
  { serverKindText: 'kind', serverReasonTexts: 'reasons' },
);
export type NeedsSetting = RecordOf<typeof needsSetting>;

/** In the server's words. */
export function unknownWordsOf({
  kind,
  reasons,
  serverKindText,
  serverReasonTexts,
}: NeedsSetting): readonly string[] {
  return [
    ...(kind === null ? [serverKindText] : []),
    ...serverReasonTexts.filter((_, index) => reasons[index] === null),
  ];
}

export type NeedsSettingGuide = {
  readonly text: string;
  /** What the seller has to set, where no fields are missing that have names of their own. */
  readonly itemName: string;
  readonly destinationKind: NeedsSettingDestinationKind;
  readonly secondDestinationKind?: NeedsSettingDestinationKind;
};

export const NEEDS_SETTING_REASON_GUIDES: Readonly<Record<NeedsSettingReason, NeedsSettingGuide>> =
  {
    PRICES_DIFFER_ON_SAME_PRICE_PAGE: {
      text: 'このフリマでは全部の種類を同じ価格にします。種類の価格をそろえてください。',
      itemName: '種類の価格',
      destinationKind: NeedsSettingDestinationKind.VARIATION_PRICES,
      // A variation may also have a price of its own on this marketplace.
      secondDestinationKind: NeedsSettingDestinationKind.PLATFORM_PRICE,
    },
    CONDITION_NOT_ACCEPTED: {
      text: '商品の状態が未設定か、このフリマで選べない状態です。',
      itemName: '商品の状態',
      destinationKind: NeedsSettingDestinationKind.PRODUCT_CONDITION,
    },
    REQUIRED_CATEGORY_ATTRIBUTE_MISSING: {
      text: 'このフリマで必須の項目（サイズ・種類など）が選ばれていません。',
      itemName: '商品の詳細',
      destinationKind: NeedsSettingDestinationKind.PLATFORM_CATEGORY_ATTRIBUTES,
    },
    REQUIRED_LISTING_FIELD_MISSING: {
      text: 'このフリマに必須の項目（カテゴリ・配送方法など）が選ばれていないため、出品と出品中の内容の反映ができません。このフリマの出品項目で選ぶと出品・反映できます。',
      itemName: '出品項目',
      destinationKind: NeedsSettingDestinationKind.PLATFORM_LISTING_FIELDS,
    },
    SHIPPING_METHOD_REQUIRED_FIELD_MISSING: {
      text: '選んだ配送方法に要る項目（配送方法の名前・送料など）が入っていません。このフリマの出品項目で入れるか、別の配送方法を選ぶと出品できます。',
      itemName: '配送方法に要る項目',
      destinationKind: NeedsSettingDestinationKind.PLATFORM_LISTING_FIELDS,
    },
    LISTING_FIELD_VALUE_NOT_CHOOSABLE: {
      text: '選ばれている配送方法などが、このフリマの新しい出品では選べないため、出品できません。このフリマの出品項目で選び直すと出品できます。',
      itemName: '配送方法',
      destinationKind: NeedsSettingDestinationKind.PLATFORM_LISTING_FIELDS,
    },
    PRODUCT_NAME_EMPTY: {
      text: '商品名が入っていません。商品名を入れると出品できます。',
      itemName: '商品名',
      destinationKind: NeedsSettingDestinationKind.PRODUCT_CONTENT,
    },
    DESCRIPTION_EMPTY: {
      text: 'このフリマは商品の説明が必須です。説明を入れると出品できます。',
      itemName: '説明',
      destinationKind: NeedsSettingDestinationKind.PRODUCT_CONTENT,
    },
    PRICE_BELOW_PLATFORM_MINIMUM: {
      text: '価格がこのフリマの最低価格より低いため、出品できません。価格を変えると出品できます。',
      itemName: '価格',
      destinationKind: NeedsSettingDestinationKind.PLATFORM_PRICE,
    },
    SHIPPING_SETTING_MISSING: {
      text: '配送の設定が決まっていません。',
      itemName: '配送',
      destinationKind: NeedsSettingDestinationKind.PLATFORM_SHIPPING,
    },
    SHIPPING_SETTING_UNKNOWN_ON_PAGE: {
      text: '出品中のページの配送の設定が分かりません。',
      itemName: '配送',
      destinationKind: NeedsSettingDestinationKind.PLATFORM_SHIPPING,
    },
    SHIPPING_METHOD_NOT_USABLE_WITH_PAYER: {
      text: '配送方法と送料の負担が合わないため、出品できません。このフリマの配送で送料の負担を選び直すか、出品項目で配送方法を選び直すと出品できます。',
      itemName: '配送',
      destinationKind: NeedsSettingDestinationKind.PLATFORM_SHIPPING,
      secondDestinationKind: NeedsSettingDestinationKind.PLATFORM_LISTING_FIELDS,
    },
    PLATFORM_DEFAULT_SHIPPING_METHOD_NOT_USABLE_WITH_PAYER: {
      text: '既定の配送方法と送料の負担が合わないため、出品できません。設定の「フリマとアカウント」で選び直すと出品できます。この商品だけ変更するときは、このフリマの配送で送料の負担を選び直すか、出品項目で配送方法を選んでください。',
      itemName: '配送',
      destinationKind: NeedsSettingDestinationKind.PLATFORM_SHIPPING,
      secondDestinationKind: NeedsSettingDestinationKind.PLATFORM_LISTING_FIELDS,
    },
  };

/** For a listing task without reasons. */
export const LISTING_TASK_FIELDS_MISSING_GUIDE: NeedsSettingGuide = {
  text: '出品に必須の項目が入っていません。',
  itemName: '出品項目',
  destinationKind: NeedsSettingDestinationKind.PLATFORM_LISTING_FIELDS,
};

/** For a listing task without reasons whose fields are all there: a variation lacks its name. */
export const VARIATION_NAME_MISSING_GUIDE: NeedsSettingGuide = {
  text: '種類名が入っていません。種類名を入れると出品できます。',
  itemName: '種類名',
  destinationKind: NeedsSettingDestinationKind.VARIATION_PRICES,
};

export const UNKNOWN_NEEDS_SETTING_GUIDE: NeedsSettingGuide = {
  text: 'このフリマで設定が要る項目があります。',
  itemName: 'フリマの設定',
  destinationKind: NeedsSettingDestinationKind.PLATFORM_SECTION,
};
