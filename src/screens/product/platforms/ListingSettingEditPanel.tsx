import { useId, useState } from 'react';
import { listingSettingEditScreenOperationOf } from '#screens/catalogue/operations/productScreenOperations.ts';
import {
  type AutoRelistChoice,
  autoRelistChoiceOffersOf,
} from '#screens/catalogue/product/autoRelist.ts';
import type { ListingSetting } from '#screens/catalogue/product/productDetail.ts';
import type { ListingSettingEdit } from '#screens/catalogue/product/productEdits.ts';
import type { SaveOutcome } from '#screens/catalogue/saving/savedField.ts';
import { saveEndOfAnswer } from '#screens/catalogue/saving/saveEndOfAnswer.ts';
import {
  type CustomerNotice,
  withoutNotice,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  buttonQuietClass,
  buttonSecondaryClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { SegmentedChoice } from '#screens/kit/choiceFields/SegmentedChoice.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { InfoHint } from '#screens/kit/overlays/InfoHint.tsx';
import {
  ProductScreenFocusKind,
  productScreenPathOf,
} from '#screens/navigation/screenPaths/productScreenPath.ts';
import { platformSettingsSectionPathOf } from '#screens/navigation/screenPaths/settingsScreenPaths.ts';
import { PRODUCT_NAME_MAXIMUM_LENGTH } from '#screens/productFields/productContentCheck.ts';
import { productSavingPlacesOf } from '#screens/productFields/productSavingPlaces.ts';
import { AiTitleShorteningAction } from '../content/AiTitleShorteningAction.tsx';
import { listingSettingTitleLengthsOf } from '../content/aiTitleShortening.ts';
import {
  ListingSettingOverrideItem,
  listingSettingEditFailureNoticeOf,
  listingSettingEditOffersOf,
  listingSettingOverrideEditOf,
} from '../facts/listingSettingEdit.ts';
import { ImageSelectionPicker } from '../fields/ImageSelectionPicker.tsx';
import { shownImageSelectionOf, toggleSelectedImage } from '../fields/imageSelection.ts';
import { OverrideFieldList, type OverrideTarget } from '../fields/OverrideFieldList.tsx';
import { ChangeSellerDefaultsLink } from '../fields/SettingsOpeningLink.tsx';
import { TextLengthGuideLine } from '../fields/TextLengthGuideLine.tsx';
import {
  GuidedTextKind,
  listingSettingTextLimitsOf,
  textLengthGuideOf,
} from '../fields/textLengthGuide.ts';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import { useSavedChoice } from '../shipping/useSavedChoice.ts';
import { platformOnlyContentsOf } from './platformSettingSheetContents.ts';

export type ListingSettingEditInputs = Pick<
  ProductSectionProps<'productDetailServerPort' | 'aiTitleShorteningServerPort'>,
  'ports' | 'product' | 'readingNumber' | 'account'
> & {
  /** The marketplace's name. */
  readonly displayName: string;
  readonly listingSetting: ListingSetting;
};

type EditingInputs = ListingSettingEditInputs & {
  readonly saveEdit: (edit: ListingSettingEdit) => Promise<SaveOutcome>;
};

/** What one marketplace has otherwise than the product: texts, photos, relisting. */
export function ListingSettingEditPanel(inputs: ListingSettingEditInputs) {
  const { ports, product, listingSetting, displayName } = inputs;
  const { productDetailServerPort: serverPort } = ports;
  const [notice, setNotice] = useState<CustomerNotice | null>(null);
  const contents = platformOnlyContentsOf(listingSetting, product, serverPort !== undefined);
  if (!serverPort || !Object.values(contents).includes(true)) return null;

  const saveEdit = async (edit: ListingSettingEdit): Promise<SaveOutcome> => {
    setNotice(null);
    const answer = await serverPort.editListingSetting(
      listingSetting.listingSettingId,
      edit,
      listingSettingEditScreenOperationOf(edit),
    );
    const failureNotice =
      answer.kind === ServerAnswerKind.DONE
        ? null
        : listingSettingEditFailureNoticeOf(answer, displayName);
    setNotice(failureNotice);
    return {
      end: saveEndOfAnswer(answer),
      notice: failureNotice,
      onFoundSaved: () => setNotice(withoutNotice(failureNotice)),
    };
  };
  return (
    <div className="flex flex-col gap-4 py-2">
      {contents.canEditOverrides && <PlatformOverrides {...inputs} saveEdit={saveEdit} />}
      {contents.canChooseImages && <ImagesToSend {...inputs} saveEdit={saveEdit} />}
      {contents.canChooseAutoRelist && <AutoRelistField {...inputs} saveEdit={saveEdit} />}
      {notice && <ScreenNoticeLine notice={notice} />}
    </div>
  );
}

function PlatformOverrides(inputs: EditingInputs) {
  const { ports, product, readingNumber, account, displayName, listingSetting, saveEdit } = inputs;
  const { listingSettingId, platformCode } = listingSetting;
  const { aiTitleShorteningServerPort: shorteningPort } = ports;
  const places = productSavingPlacesOf(account).listingSettingOf(listingSettingId);
  const titleLengths = listingSettingTitleLengthsOf(platformCode, product.detailPlatforms ?? []);
  const overrideTargets: readonly (OverrideTarget & { item: ListingSettingOverrideItem })[] = [
    {
      targetId: `${listingSettingId}:${ListingSettingOverrideItem.TITLE}`,
      item: ListingSettingOverrideItem.TITLE,
      label: `${displayName}だけのタイトル`,
      savedOverrideText: listingSetting.titleOverride ?? null,
      inheritedText: product.name,
      maximumLength: PRODUCT_NAME_MAXIMUM_LENGTH,
      readRevision: readingNumber,
      savingPlace: places.title,
    },
    {
      targetId: `${listingSettingId}:${ListingSettingOverrideItem.DESCRIPTION}`,
      item: ListingSettingOverrideItem.DESCRIPTION,
      label: `${displayName}だけの説明`,
      savedOverrideText: listingSetting.descriptionOverride ?? null,
      inheritedText: product.description,
      isMultiline: true,
      readRevision: readingNumber,
      savingPlace: places.description,
    },
  ];
  return (
    <OverrideFieldList
      heading="このフリマだけのタイトル・説明"
      overrideTargets={overrideTargets}
      onSave={({ item }, save) => saveEdit(listingSettingOverrideEditOf(item, save))}
      renderBelowField={({ item }, shownText, field) => (
        <>
          <OverrideLengthGuide {...inputs} item={item} shownText={shownText} />
          {item === ListingSettingOverrideItem.TITLE && shorteningPort && (
            <AiTitleShorteningAction
              shownTitle={shownText}
              maxTitleLengths={titleLengths}
              textValues={{ platformName: displayName }}
              field={field}
              shorten={(...titles) =>
                account.enqueue(places.title.lane, () =>
                  shorteningPort.shortenListingSettingTitleWithAi(listingSettingId, ...titles),
                )
              }
            />
          )}
        </>
      )}
    />
  );
}

/** The product's own texts are counted in their own fields. */
function OverrideLengthGuide({
  product,
  listingSetting,
  item,
  shownText,
}: ListingSettingEditInputs & {
  readonly item: ListingSettingOverrideItem;
  readonly shownText: string;
}) {
  const id = useId();
  const limits = listingSettingTextLimitsOf(
    listingSetting.platformCode,
    product.detailPlatforms ?? [],
  );
  const isTitle = item === ListingSettingOverrideItem.TITLE;
  const countedText = shownText === (isTitle ? product.name : product.description) ? '' : shownText;
  const guide = isTitle
    ? textLengthGuideOf(
        GuidedTextKind.TITLE,
        countedText,
        PRODUCT_NAME_MAXIMUM_LENGTH,
        limits.titleLimits,
      )
    : textLengthGuideOf(GuidedTextKind.DESCRIPTION, countedText, null, limits.descriptionLimits);
  return <TextLengthGuideLine id={id} guide={guide} isCountShown />;
}

/** Without a choice, the marketplace gets the first photos of the product. */
function ImagesToSend({
  product: { images, detailPlatforms = [] },
  readingNumber,
  account,
  listingSetting: { listingSettingId, platformCode, selectedProductImageIds = [] },
  saveEdit,
}: EditingInputs) {
  const limit = listingSettingEditOffersOf(platformCode, detailPlatforms).imageSelectionLimit;
  const productImageIds = images.map(({ productImageId }) => productImageId);
  const selectionIn = (text: string) =>
    shownImageSelectionOf(text === '' ? [] : text.split(',').map(Number), productImageIds);
  const selection = useSavedChoice<string>({
    read: {
      value: shownImageSelectionOf(selectedProductImageIds, productImageIds).join(','),
      readingNumber,
    },
    place: productSavingPlacesOf(account).listingSettingOf(listingSettingId).selectedImages,
    isSavedByButton: true,
    save: (text) => saveEdit({ selectedProductImageIds: selectionIn(text) }),
  });
  const selectedIds = selectionIn(selection.shownValue);
  return (
    <div className="flex flex-col gap-2">
      <p className="flex items-center gap-1 text-xs font-medium tabular-nums">
        送る写真（{selectedIds.length} / {limit} 枚）
        <InfoHint label="送る写真">
          選んだ順に送ります。選ばなければ、商品の写真を先頭から {limit} 枚まで送ります。
        </InfoHint>
      </p>
      <ImageSelectionPicker
        images={images}
        selectedImageIds={selectedIds}
        selectionLimit={limit}
        onPressImage={(imageId) =>
          selection.choose(toggleSelectedImage(selectedIds, imageId, limit).join(','))
        }
      />
      <div className="flex flex-wrap gap-2">
        <button
          type="button"
          disabled={!selection.hasUnsavedValue}
          onClick={selection.save}
          className={cn(buttonSecondaryClass, buttonSizeClass.medium)}
        >
          送る写真を保存
        </button>
        {selectedIds.length > 0 && (
          <button type="button" onClick={() => selection.choose('')} className={buttonQuietClass}>
            選ぶのをやめる
          </button>
        )}
      </div>
    </div>
  );
}

function AutoRelistField({
  product,
  readingNumber,
  account,
  displayName,
  listingSetting: { listingSettingId, platformCode, autoRelist },
  saveEdit,
}: EditingInputs) {
  const { shownValue, choose } = useSavedChoice<AutoRelistChoice>({
    read: { value: autoRelist.choice, readingNumber },
    place: productSavingPlacesOf(account).listingSettingOf(listingSettingId).autoRelist,
    save: (choice) => saveEdit({ autoRelistChoice: choice }),
  });
  return (
    <div className="flex flex-col gap-2">
      <p className="flex items-center gap-1 text-xs font-medium">
        自動再出品
        <InfoHint label="自動再出品">
          出品の期間が終わって売れ残ったときに、自動で再出品します。（既定）の付いた選び方は、設定の画面のこのフリマの既定を使います。
        </InfoHint>
      </p>
      <SegmentedChoice
        label="自動再出品"
        options={autoRelistChoiceOffersOf(autoRelist).map(({ choice, label }) => ({
          value: choice,
          label,
        }))}
        chosenValue={shownValue}
        onChoose={choose}
      />
      <ChangeSellerDefaultsLink
        way={{
          destinationPath: platformSettingsSectionPathOf(platformCode),
          returnPath: productScreenPathOf(product.productId, {
            kind: ProductScreenFocusKind.PLATFORM_SECTION,
            platformCode,
          }),
        }}
        destinationText={`設定の「フリマとアカウント」の${displayName}を開きます`}
      />
    </div>
  );
}
