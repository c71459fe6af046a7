import * as z from 'zod/mini';
import { CategoryInferenceKind } from '#executor/jobs/shared/categoryInferenceKinds.ts';
import {
  type CategoryInference,
  CategoryInferenceDecisionReason,
  CategoryInferenceState,
} from '#screens/catalogue/categories/categorySuggestion.ts';
import {
  type AutoRelist,
  AutoRelistChoice,
  AutoRelistChoiceSource,
  DECIDED_AUTO_RELIST,
} from '#screens/catalogue/product/autoRelist.ts';
import {
  ListingFieldSource,
  PlatformAccountReleaseCause,
} from '#screens/catalogue/product/listingStateEnums.ts';
import { CategoryAttributeSource } from '#screens/catalogue/product/productAnswerEnums.ts';
import { type ListingSetting, shippingSettings } from '#screens/catalogue/product/productDetail.ts';
import {
  type BodyObject,
  type EveryFieldOf,
  objectsOf,
  type ServerBodyReading,
} from '#shared/serverClient/serverBodyReading.ts';
import type { BodyReader } from '../screenServerPort.ts';
import { listingPageOf, listingSwitchOf } from './listingSwitchAndPageReading.ts';
import { objectsById, presentListOf } from './listReading.ts';

/** What follows from the listing settings, their switches and their pages, each by its id. */
export type ProductViews = Readonly<
  Record<'listingSettings' | 'listingSwitches' | 'listingPages', ReadonlyMap<number, BodyObject>>
>;

export const productViewsOf: BodyReader<ProductViews> = (productView, reading) => {
  const settingViews = objectsOf(reading, productView, 'listing_settings');
  return {
    listingSettings: objectsById(reading, [productView], {
      listName: 'listing_settings',
      idName: 'listing_setting_id',
    }),
    listingSwitches: objectsById(reading, settingViews, {
      listName: 'listing_switches',
      idName: 'listing_switch_id',
    }),
    listingPages: objectsById(reading, settingViews, {
      listName: 'listing_pages',
      idName: 'listing_page_id',
    }),
  };
};

export function listingSettingOf(
  setting: BodyObject,
  views: ProductViews,
  reading: ServerBodyReading,
): EveryFieldOf<ListingSetting> {
  const listingSettingId = reading.integerOf(setting, 'listing_setting_id');
  const view = reading.objectOf(
    views.listingSettings.get(listingSettingId),
    `product_view.listing_settings[${listingSettingId}]`,
  );
  const consent = reading.ifPresent(setting, 'warning_consent', reading.nullableObjectOf);
  return {
    listingSettingId,
    platformCode: reading.textOf(setting, 'platform_code'),
    platformAccountId: reading.integerOf(setting, 'platform_account_id'),
    listingFields: reading.objectOf(setting.listing_fields, 'listing_fields'),
    releaseCause: reading.nullableChoiceOf(view, 'release_cause', PlatformAccountReleaseCause),
    shippingSettings: reading.read(
      z.nullable(shippingSettings),
      view.shipping_settings,
      'shipping_settings',
    ),
    shippingSettingsWithoutOverride: reading.read(
      z.nullish(shippingSettings),
      view.shipping_settings_without_override,
      'shipping_settings_without_override',
    ),
    listingFieldsToSend:
      view.listing_fields_to_send === null
        ? null
        : presentListOf(view, 'listing_fields_to_send', reading, fieldToSendOf),
    categoryAttributesToSend:
      view.category_attributes_to_send === null
        ? null
        : presentListOf(view, 'category_attributes_to_send', reading, attributeToSendOf),
    categoryInference: categoryInferenceOf(
      reading.objectOf(view.category_inference, 'category_inference'),
      reading,
    ),
    hasListingAwaitingItemId: reading.ifPresent(
      view,
      'has_listing_awaiting_item_id',
      reading.booleanOf,
    ),
    shouldChooseShippingMethodOnProduct: reading.ifPresent(
      view,
      'should_choose_shipping_method_on_product',
      reading.booleanOf,
    ),
    titleOverride: reading.ifPresent(setting, 'title_override', reading.nullableTextOf),
    descriptionOverride: reading.ifPresent(setting, 'description_override', reading.nullableTextOf),
    selectedProductImageIds: reading.ifPresent(
      setting,
      'selected_product_image_ids',
      reading.integerListOf,
    ),
    autoRelist: autoRelistOf(reading.objectOf(view.auto_relist, 'auto_relist'), reading),
    warningConsent: consent && {
      warningKindCode: reading.textOf(consent, 'warning_kind_code'),
      consentedAt: reading.textOf(consent, 'consented_at'),
    },
    listingSwitches: objectsOf(reading, setting, 'listing_switches').map((listingSwitch) => {
      const id = reading.integerOf(listingSwitch, 'listing_switch_id');
      const switchView = views.listingSwitches.get(id);
      return listingSwitchOf(
        listingSwitch,
        reading.objectOf(switchView, `product_view.listing_switches[${id}]`),
        reading,
      );
    }),
    listingPages: objectsOf(reading, setting, 'listing_pages').map((page) => {
      const id = reading.integerOf(page, 'listing_page_id');
      const pageView = views.listingPages.get(id);
      return listingPageOf(
        page,
        reading.objectOf(pageView, `product_view.listing_pages[${id}]`),
        reading,
      );
    }),
  };
}

const autoRelistOf: BodyReader<EveryFieldOf<AutoRelist>> = (autoRelist, reading) => ({
  choice: reading.choiceOf(autoRelist, 'choice', AutoRelistChoice),
  effectiveChoice: reading.choiceOf(autoRelist, 'effective_choice', AutoRelistChoice),
  source: reading.choiceOf(autoRelist, 'source', AutoRelistChoiceSource),
  choiceBySellerDefault: reading.ifPresent(autoRelist, 'choice_by_seller_default', (object, name) =>
    reading.choiceOf(object, name, DECIDED_AUTO_RELIST),
  ),
});

const fieldToSendOf: BodyReader<NonNullable<ListingSetting['listingFieldsToSend']>[number]> = (
  field,
  reading,
) => ({
  fieldName: reading.textOf(field, 'field_name'),
  effectiveValue: reading.jsonValueOf(field, 'effective_value'),
  source: reading.choiceOf(field, 'source', ListingFieldSource),
});

const attributeToSendOf: BodyReader<
  NonNullable<ListingSetting['categoryAttributesToSend']>[number]
> = (attribute, reading) => ({
  attributeId: reading.textOf(attribute, 'attribute_id'),
  choiceIds: reading.textListOf(attribute, 'choice_ids'),
  source: reading.choiceOf(attribute, 'source', CategoryAttributeSource),
});

const categoryInferenceOf: BodyReader<CategoryInference> = (inference, reading) => {
  const categoriesIn = (name: string) =>
    objectsOf(reading, inference, name).map((category) => ({
      categoryId: reading.textOf(category, 'category_id'),
      categoryPath:
        category.category_path === null ? null : reading.textListOf(category, 'category_path'),
    }));
  return {
    categoryInferenceKind: reading.choiceOf(inference, 'category_inference_kind', {
      ...CategoryInferenceKind,
      NONE: null,
    }),
    categoryInferenceState: reading.choiceOf(
      inference,
      'category_inference_state',
      CategoryInferenceState,
    ),
    categoryInferenceDecisionReason: reading.choiceOf(
      inference,
      'category_inference_decision_reason',
      CategoryInferenceDecisionReason,
    ),
    inferredCategories: categoriesIn('inferred_categories'),
    resolvedCategories: categoriesIn('resolved_categories'),
    isWaitingForLogin: reading.booleanOf(inference, 'is_waiting_for_login'),
  };
};
