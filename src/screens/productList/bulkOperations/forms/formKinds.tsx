import type { ReactNode } from 'react';
import {
  type BULK_OPERATION_SCREEN_OPERATIONS,
  BulkOperationChoice,
} from '#screens/catalogue/bulkOperations/bulkOperationChoices.ts';
import {
  type BulkOperationParameters,
  ShippingMethodChoice,
} from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import type { BulkItemsPlan } from '#screens/catalogue/bulkOperations/itemsPlanConfirmation.ts';
import { readScheduledAtText } from '#screens/catalogue/product/listingTaskSchedule.ts';
import { StartableBulkOperationKind } from '#screens/catalogue/productList/productListEnums.ts';
import type { ProductListContext } from '#screens/productList/reading/productListExtension.ts';
import { INITIAL_SCHEDULE_FORM, readBulkListingSchedule } from '../bulkListingSchedulePolicy.ts';
import { type BulkOperationOrder, type FormReading, readForm } from '../bulkOperationOrder.ts';
import { allPlatformCodesOf, initialPlatformCodesOf } from '../bulkPlatformChoice.ts';
import { INITIAL_PRICE_FORM, type PriceForm, readPriceForm } from '../bulkPriceFormPolicy.ts';
import {
  INITIAL_SHIPPING_SETTINGS_FORM,
  readShippingSettingsForm,
  type ShippingSettingsForm,
} from '../bulkShippingFormPolicy.ts';
import {
  type AdoptForm,
  type AutoRelistForm,
  type CategoryForm,
  readAdoptForm,
  readAutoRelistForm,
  readCategoryForm,
  readShippingMethodForm,
  type ShippingMethodForm,
} from '../bulkSinglePlatformFormPolicy.ts';
import {
  INITIAL_STOCK_FORM,
  mayEndListings,
  readStockForm,
  type StockForm,
} from '../bulkStockFormPolicy.ts';
import {
  INITIAL_TAGS_AND_MEMO_FORM,
  readTagsAndMemoForm,
  type TagsAndMemoForm,
} from '../bulkTagsAndMemoFormPolicy.ts';
import { AdoptionChoiceList } from './AdoptionChoiceList.tsx';
import type { BulkFieldsInputs } from './bulkFields.tsx';
import type { PlatformsForm } from './PlatformChecks.tsx';
import {
  ListingStartFields,
  type ListingStartForm,
  RescheduleFields,
  type RescheduleForm,
  WithdrawalFields,
} from './PlatformChoosingFields.tsx';
import { PriceFields } from './PriceFields.tsx';
import { ShippingFields } from './ShippingFields.tsx';
import {
  AdoptFields,
  AutoRelistFields,
  CategoryFields,
  ShippingMethodFields,
} from './SinglePlatformFields.tsx';
import { StockFields } from './StockFields.tsx';
import { TagsAndMemoFields } from './TagsAndMemoFields.tsx';

/** What the seller fills in for one operation. Methods, so that a window need not know the form. */
export type BulkOperationFormKind<Form = unknown> = {
  initialFormOf(context: ProductListContext): Form;
  readOrder(form: Form, now: Date): FormReading<BulkOperationOrder>;
  Fields?(inputs: BulkFieldsInputs<Form>): ReactNode;
  /** For a form on which the seller ticks marketplaces. */
  chosenPlatformCodesOf?(form: Form): readonly string[];
  /** The marketplaces where the operation may end listings. */
  endedPlatformCodesOf?(form: Form, context: ProductListContext): readonly string[];
  /** Stands above the counts of the preview. */
  PlanDetails?(inputs: BulkFieldsInputs<Form> & { readonly plan: BulkItemsPlan }): ReactNode;
};

export const FORM_KIND_BY_CHOICE: Readonly<
  Record<keyof typeof BULK_OPERATION_SCREEN_OPERATIONS, BulkOperationFormKind>
> = {
  START_LISTING: formKind<ListingStartForm>({
    initialFormOf: (context) => ({
      platformCodes: initialCodesOf(BulkOperationChoice.START_LISTING, context),
      scheduleForm: INITIAL_SCHEDULE_FORM,
    }),
    readOrder: ({ platformCodes, scheduleForm }, now) =>
      orderOf(readBulkListingSchedule(scheduleForm, now), (schedule) => ({
        kind: StartableBulkOperationKind.START_LISTING,
        platformCodes,
        schedule,
      })),
    chosenPlatformCodesOf,
    Fields: ListingStartFields,
  }),

  WITHDRAW: formKind<PlatformsForm>({
    initialFormOf: (context) => ({
      platformCodes: initialCodesOf(BulkOperationChoice.WITHDRAW, context),
    }),
    readOrder: ({ platformCodes }) =>
      readForm({
        operationParameters: {
          kind: StartableBulkOperationKind.WITHDRAW,
          withdrawalTargets: { platformCodes, listingSwitchIds: [] },
        },
      }),
    chosenPlatformCodesOf,
    endedPlatformCodesOf: chosenPlatformCodesOf,
    Fields: WithdrawalFields,
  }),

  RESCHEDULE: formKind<RescheduleForm>({
    initialFormOf: (context) => ({
      platformCodes: initialCodesOf(BulkOperationChoice.RESCHEDULE, context),
      scheduledAtText: '',
    }),
    readOrder: ({ platformCodes, scheduledAtText }, now) => {
      const reading = readScheduledAtText(scheduledAtText, now);
      if (!reading.isReadable) return reading;
      const { scheduledAt } = reading;
      const kind = StartableBulkOperationKind.RESCHEDULE;
      return readForm({ operationParameters: { kind, platformCodes, scheduledAt } });
    },
    chosenPlatformCodesOf,
    Fields: RescheduleFields,
  }),

  SET_PRICE: formKind<PriceForm>({
    initialFormOf: () => INITIAL_PRICE_FORM,
    readOrder: (form) =>
      orderOf(readPriceForm(form), (change) => ({
        kind: StartableBulkOperationKind.SET_PRICE,
        ...change,
      })),
    Fields: PriceFields,
  }),

  SET_STOCK: formKind<StockForm>({
    initialFormOf: () => INITIAL_STOCK_FORM,
    readOrder: (form) =>
      orderOf(readStockForm(form), (stockChange) => ({
        kind: StartableBulkOperationKind.SET_STOCK,
        stockChange,
        pageEndingConfirmed: true,
      })),
    endedPlatformCodesOf: (form, { selectedPlatforms }) =>
      mayEndListings(form) ? allPlatformCodesOf(selectedPlatforms) : [],
    Fields: StockFields,
  }),

  SET_CATEGORY: formKind<CategoryForm>({
    initialFormOf: () => ({ platformCode: null, categoryId: null }),
    readOrder: (form) =>
      orderOf(readCategoryForm(form), (change) => ({
        kind: StartableBulkOperationKind.SET_CATEGORY,
        ...change,
      })),
    Fields: CategoryFields,
  }),

  SET_SHIPPING: formKind<ShippingSettingsForm>({
    initialFormOf: () => INITIAL_SHIPPING_SETTINGS_FORM,
    readOrder: (form) =>
      orderOf(readShippingSettingsForm(form), (shippingSettings) => ({
        kind: StartableBulkOperationKind.SET_SHIPPING,
        shippingSettings,
      })),
    Fields: ShippingFields,
  }),

  SET_SHIPPING_METHOD: formKind<ShippingMethodForm>({
    initialFormOf: () => ({
      platformCode: null,
      choice: ShippingMethodChoice.SPECIFIED_METHOD,
      shippingMethod: null,
    }),
    readOrder: (form) =>
      orderOf(readShippingMethodForm(form), (change) => ({
        kind: StartableBulkOperationKind.SET_SHIPPING_METHOD,
        ...change,
      })),
    Fields: ShippingMethodFields,
  }),

  SET_AUTO_RELIST: formKind<AutoRelistForm>({
    initialFormOf: () => ({ platformCode: null, autoRelistChoice: null }),
    readOrder: (form) =>
      orderOf(readAutoRelistForm(form), (change) => ({
        kind: StartableBulkOperationKind.SET_AUTO_RELIST,
        ...change,
      })),
    Fields: AutoRelistFields,
  }),

  ADOPT_SUGGESTED_CATEGORY: formKind<AdoptForm>({
    initialFormOf: () => ({ platformCode: null, uncheckedProductIds: [] }),
    readOrder: (form) => {
      const reading = readAdoptForm(form);
      if (!reading.isReadable) return reading;
      const { platformCode, uncheckedProductIds } = reading.value;
      const kind = StartableBulkOperationKind.ADOPT_SUGGESTED_CATEGORY;
      return readForm({ operationParameters: { kind, platformCode }, uncheckedProductIds });
    },
    Fields: AdoptFields,
    PlanDetails: AdoptionChoiceList,
  }),

  SET_TAGS_AND_MEMO: formKind<TagsAndMemoForm>({
    initialFormOf: () => INITIAL_TAGS_AND_MEMO_FORM,
    readOrder: (form) =>
      orderOf(readTagsAndMemoForm(form), (change) => ({
        kind: StartableBulkOperationKind.SET_TAGS_AND_MEMO,
        ...change,
      })),
    Fields: TagsAndMemoFields,
  }),

  COPY_LISTING: kindWithoutForm({ kind: StartableBulkOperationKind.COPY_LISTING }),
  TRASH: {
    ...kindWithoutForm({ kind: StartableBulkOperationKind.TRASH, pageEndingConfirmed: true }),
    endedPlatformCodesOf: (_form, { selectedPlatforms }) => allPlatformCodesOf(selectedPlatforms),
  },
  RESTORE_FROM_TRASH: kindWithoutForm({ kind: StartableBulkOperationKind.RESTORE_FROM_TRASH }),
  DELETE_FROM_TRASH: kindWithoutForm({
    kind: StartableBulkOperationKind.DELETE_FROM_TRASH,
    deletionConfirmed: true,
  }),
};

function formKind<Form>(kind: BulkOperationFormKind<Form>): BulkOperationFormKind {
  return kind;
}

function kindWithoutForm(operationParameters: BulkOperationParameters): BulkOperationFormKind {
  return {
    initialFormOf: () => null,
    readOrder: () => readForm({ operationParameters }),
  };
}

function initialCodesOf(
  choice: BulkOperationChoice,
  { productListQuery, selectedPlatforms }: ProductListContext,
): readonly string[] {
  const { platformConditions } = productListQuery.conditions;
  return initialPlatformCodesOf(choice, platformConditions, selectedPlatforms);
}

function chosenPlatformCodesOf({ platformCodes }: PlatformsForm): readonly string[] {
  return platformCodes;
}

function orderOf<Value>(
  reading: FormReading<Value>,
  parametersOf: (value: Value) => BulkOperationParameters,
): FormReading<BulkOperationOrder> {
  return reading.isReadable
    ? readForm({ operationParameters: parametersOf(reading.value) })
    : reading;
}
