import { useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { productContentSectionValuesOf } from '#screens/catalogue/product/detailSectionValues.ts';
import { AiGenerationState } from '#screens/catalogue/product/listingStateEnums.ts';
import { AiGenerationOutcome } from '#screens/catalogue/product/productAnswerEnums.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import type { ProductContentEdit } from '#screens/catalogue/product/productEdits.ts';
import {
  SAVED_ELSEWHERE_NOTICE,
  SaveEnd,
  type SaveOutcome,
} from '#screens/catalogue/saving/savedField.ts';
import {
  type CustomerNotice,
  withoutNotice,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { useInputNotice } from '#screens/kit/fields/useInputNotice.ts';
import { useSavedField } from '#screens/kit/saving/useSavedField.ts';
import type { SavingPlace } from '#screens/kit/saving/useSavingPlace.ts';
import {
  ProductContentField,
  type ProductTextField,
  productTextProblemOf,
} from '#screens/productFields/productContentCheck.ts';
import { variationOverrideEditOf } from '#screens/productFields/productContentForm.ts';
import { productSavingPlacesOf } from '#screens/productFields/productSavingPlaces.ts';
import {
  isDraftProduct,
  ProductInputSaveTiming,
  productInputSaveTimingOf,
} from '../facts/draftProduct.ts';
import { contentSavingResultOf } from '../fields/contentSavingAnswers.ts';
import { sendProductContentEdit } from '../fields/sendProductContentEdit.ts';
import { productTextLimitsOf } from '../fields/textLengthGuide.ts';
import { hasAiGeneratedTextArrived, isContentEditingLockedByAiGeneration } from './aiGeneration.ts';
import { variationTitleLengthsOf } from './aiTitleShortening.ts';
import type { ProductContentEditing, ProductContentInputs } from './ProductContentEditingScope.tsx';
import { titleShorteningNoticesOf } from './titleShorteningNotices.ts';

/** A draft's texts are saved as the seller leaves them, those of a listed product by the button. */
export function useProductContentSaving(
  inputs: ProductContentInputs,
  product: ProductDetail | null,
): ProductContentEditing | null {
  const { ports, readingNumber, account, onChanged } = inputs;
  useSyncExternalStore(account.listenForChange, account.changeCount);
  const serverPort = ports.productDetailServerPort;
  const [savingNotice, setSavingNotice] = useState<CustomerNotice | null>(null);
  const [isRegenerationAwaited, setIsRegenerationAwaited] = useState(false);

  const send = async (edit: ProductContentEdit): Promise<SaveOutcome> => {
    if (!serverPort || !product) return NOTHING_SENT;
    const platformNames = (product.detailPlatforms ?? []).map(({ platformCode, platformName }) => ({
      platformCode,
      displayName: platformName,
    }));
    const { productId } = product;
    return sendProductContentEdit({ serverPort, productId, platformNames }, edit);
  };
  /** Its field tells why it failed. */
  const sendText = (productFields: ProductContentEdit['productFields']) => {
    setSavingNotice(null);
    return send({ productFields });
  };
  const tell = (result: SaveOutcome): SaveOutcome => {
    setSavingNotice(result.notice);
    return { ...result, onFoundSaved: () => setSavingNotice(withoutNotice(result.notice)) };
  };

  const places = productSavingPlacesOf(account);
  const isSavedByButton =
    !product ||
    productInputSaveTimingOf(isDraftProduct(product)) === ProductInputSaveTiming.ON_SAVE_PRESS;
  const name = useContentText({
    field: ProductContentField.PRODUCT_NAME,
    readText: product?.name ?? '',
    readingNumber,
    place: places.name,
    isSavedByButton,
    save: (text) => sendText({ name: text }),
  });
  const description = useContentText({
    field: ProductContentField.DESCRIPTION,
    readText: product?.description ?? '',
    readingNumber,
    place: places.description,
    isSavedByButton,
    save: (text) => sendText({ description: text }),
  });
  const hasUnsavedChanges = name.hasUnsavedText || description.hasUnsavedText;
  const unsavedTextNotice = name.unsavedNotice ?? description.unsavedNotice;
  const dropTexts = () => {
    name.dropText();
    description.dropText();
    setSavingNotice(null);
  };

  const aiGenerationState = product?.aiGenerationState ?? AiGenerationState.NOT_REQUESTED;
  const lastGenerationState = useRef(aiGenerationState);
  useEffect(() => {
    if (hasAiGeneratedTextArrived(lastGenerationState.current, aiGenerationState)) dropTexts();
    lastGenerationState.current = aiGenerationState;
  });

  const content = product && productContentSectionValuesOf(product);
  if (!content) return null;
  return {
    ...inputs,
    productId: product.productId,
    content,
    textLimits: productTextLimitsOf(product),
    isShorteningTold: !name.hasUnsavedText && titleShorteningNoticesOf(product).length > 0,
    variationTitleLengths: variationTitleLengthsOf(
      product.listingSettings,
      product.detailPlatforms ?? [],
    ),
    name,
    description,
    isEditable: serverPort !== undefined,
    isContentEditingLocked: isContentEditingLockedByAiGeneration({
      aiGenerationState,
      isRegenerationAwaited,
    }),
    hasUnsavedChanges,
    isSaving: account.isSaving() && (name.isOnItsWay || description.isOnItsWay),
    isSavedOnLeavingField:
      !isSavedByButton && !unsavedTextNotice && !name.problemNotice && !description.problemNotice,
    savingNotice: savingNotice ?? unsavedTextNotice,
    isRegenerationAwaited,
    save: () => {
      name.saveByButton();
      description.saveByButton();
    },
    sendEdit: async (edit) => tell(await send(edit)),
    saveVariationOverride: async ({ variationId, item }, decision) => {
      if (!serverPort) return NOTHING_SENT;
      const answer = await serverPort.editProductContent(
        product.productId,
        variationOverrideEditOf(variationId, item, decision),
        false,
        ScreenOperation.SAVE_VARIATION_CONTENT_OVERRIDES,
      );
      return tell(contentSavingResultOf(answer));
    },
    setIsRegenerationAwaited,
    afterRegenerated: async (outcome) => {
      if (outcome === AiGenerationOutcome.GENERATED) dropTexts();
      await onChanged();
    },
  };
}

const NOTHING_SENT: SaveOutcome = { end: SaveEnd.NOT_REACHED, notice: null };

function useContentText({
  field,
  readText,
  readingNumber,
  place,
  isSavedByButton,
  save,
}: {
  readonly field: ProductTextField;
  readonly readText: string;
  readonly readingNumber: number;
  readonly place: SavingPlace;
  readonly isSavedByButton: boolean;
  readonly save: (text: string) => Promise<SaveOutcome>;
}) {
  const { inputNotice, setRefusal } = useInputNotice();
  const isAccepted = (enteredText: string) => {
    const problem = productTextProblemOf(field, enteredText);
    setRefusal(problem?.errorDescription ?? null);
    return !problem;
  };
  const read = { value: readText, readingNumber };
  const { value, text, ...saved } = useSavedField<string>({
    read,
    textOf: (shownText) => shownText,
    readText: (enteredText) => (isAccepted(enteredText) ? { value: enteredText } : null),
    save,
    isSavedByButton,
    place,
  });
  const savedField = place.account.fieldOf<string>(place.fieldId);
  const newerText = savedField.newerValueIn(read);
  const { enterText, dropText } = saved;
  const endTyping = (leaveOrClose: () => void) => () => {
    if (!isSavedByButton) leaveOrClose();
    else if (!savedField.hasUnsavedText()) dropText();
  };
  return {
    text,
    problemNotice: productTextProblemOf(field, text) && inputNotice,
    unsavedNotice: newerText ? noticeOfNewerText(newerText.value) : saved.unsavedNotice,
    hasUnsavedText: savedField.hasUnsavedText(),
    isOnItsWay: value !== readText,
    enterText,
    dropText,
    leave: endTyping(saved.leave),
    close: endTyping(saved.close),
    /** Sends also what the server has refused: the seller knows why, and asks again. */
    saveByButton: () => {
      if (savedField.hasUnsavedText() && isAccepted(text)) saved.choose(text);
    },
  };
}

/** Quotes the newer text: the seller may want to keep a part of it. */
function noticeOfNewerText(newerText: string): CustomerNotice {
  const { text, errorNumber } = SAVED_ELSEWHERE_NOTICE;
  return { text: `${text}\nほかの画面で保存した内容:\n${newerText || '（空）'}`, errorNumber };
}
