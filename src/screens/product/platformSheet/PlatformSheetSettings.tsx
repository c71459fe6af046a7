import { CircleAlertIcon } from 'lucide-react';
import { SummaryListFrame } from '#screens/catalogue/lists/summaryLinePolicy.ts';
import { choosePagesToShow, findListingTaskOf } from '#screens/catalogue/product/listingQueries.ts';
import { ListingTaskState, ProductState } from '#screens/catalogue/product/listingStateEnums.ts';
import { ContentsFold } from '#screens/kit/layouts/ContentsFold.tsx';
import { isRelinkOffered } from '#screens/listingLinks/listingPageRelinking.ts';
import { PlatformRelinkAction } from '../linkedListings/PlatformRelinkAction.tsx';
import { PlatformRelistAction } from '../linkedListings/PlatformRelistAction.tsx';
import { relistOfferOf } from '../linkedListings/relisting.ts';
import { CategoryAttributeFieldsSection } from '../listingFields/CategoryAttributeFieldsSection.tsx';
import { ListingFieldsSection } from '../listingFields/ListingFieldsSection.tsx';
import { ListingFailureRetryLine } from '../platforms/ListingFailureRetryLine.tsx';
import { ListingSettingEditPanel } from '../platforms/ListingSettingEditPanel.tsx';
import { ListingSwitchRows } from '../platforms/ListingSwitchRow.tsx';
import { ListingTaskFailureNotice, ListingTaskLine } from '../platforms/ListingTaskLine.tsx';
import { NotReflectedNotice, PageMismatchSection } from '../platforms/PageMismatchSection.tsx';
import type { PlatformListingCardBodyInputs } from '../platforms/PlatformListingCardBody.tsx';
import { PlatformWithdrawalAction } from '../platforms/PlatformWithdrawalAction.tsx';
import {
  detailedSettingNamesOf,
  isWithdrawalZoneShownOf,
  otherOperationNamesOf,
  platformOnlyContentsOf,
} from '../platforms/platformSettingSheetContents.ts';
import { WarningConsentLine } from '../platforms/WarningConsentLine.tsx';
import { PlatformShippingSection } from '../shipping/PlatformShippingSection.tsx';
import { PlatformSheetFieldLines, SheetFieldOptionsReading } from './PlatformSheetFieldLines.tsx';
import { detailedFieldNamesOf } from './platformSettingSheetFields.ts';
import { SheetCallout, SheetCalloutTone } from './SheetCallout.tsx';

type PlatformSheetSettingsInputs = PlatformListingCardBodyInputs & {
  /** Called where the price can't be changed in the sheet. */
  readonly onPricePressed: () => void;
};

/** Everything that the seller sets and does for the product on one marketplace. */
export function PlatformSheetSettings(inputs: PlatformSheetSettingsInputs) {
  const { ports, product, displayName, listingSetting } = inputs;
  const { listingFieldOptionsPort } = ports;
  return (
    <>
      <SheetListingTaskLine listingSetting={listingSetting} platformName={displayName} />
      <PageMismatchSection {...inputs} />
      <NotReflectedNotice {...inputs} />
      <WarningConsentLine {...inputs} serverPort={ports.warningConsentServerPort} />
      {listingFieldOptionsPort ? (
        <SheetFieldOptionsReading {...inputs} optionsPort={listingFieldOptionsPort} />
      ) : (
        <PlatformSheetFieldLines {...inputs} optionsDisplays={null} />
      )}
      <CategoryAttributeFieldsSection key={listingSetting.listingSettingId} {...inputs} />
      <DetailedSettingsFold {...inputs} />
      <OtherOperationsFold {...inputs} />
      {isWithdrawalZoneShownOf(listingSetting, product.variations.length) && (
        <SheetWithdrawalZone {...inputs} />
      )}
      <ListingFailureRetryLine {...inputs} place="sheet" />
    </>
  );
}

function SheetListingTaskLine(
  inputs: Pick<PlatformSheetSettingsInputs, 'listingSetting'> & { readonly platformName: string },
) {
  if (findListingTaskOf(inputs.listingSetting)?.state !== ListingTaskState.FAILED) {
    return <ListingTaskLine {...inputs} />;
  }
  return (
    <SheetCallout
      tone={SheetCalloutTone.DANGER}
      icon={<CircleAlertIcon />}
      title={`${inputs.platformName}に出品できませんでした。`}
    >
      <ListingTaskFailureNotice {...inputs} isPlatformResponse />
    </SheetCallout>
  );
}

function DetailedSettingsFold(inputs: PlatformSheetSettingsInputs) {
  const { ports, product, platformCode, listingSetting } = inputs;
  const detailedFieldNames = detailedFieldNamesOf(platformCode);
  const contents = platformOnlyContentsOf(
    listingSetting,
    product,
    ports.productDetailServerPort !== undefined,
  );
  return (
    <ContentsFold
      label="詳しい設定"
      contentNames={detailedSettingNamesOf({
        platformCode,
        hasShippingSettings: listingSetting.shippingSettings !== null,
        ...contents,
      })}
    >
      <div className="flex flex-col gap-4 py-2">
        {detailedFieldNames.length > 0 && (
          <ListingFieldsSection
            key={listingSetting.listingSettingId}
            {...inputs}
            isProductActive={product.state === ProductState.ACTIVE}
            fieldListFrame={SummaryListFrame.PANEL}
            shownFieldNames={detailedFieldNames}
          />
        )}
        <PlatformShippingSection {...inputs} />
        <ListingSettingEditPanel {...inputs} />
      </div>
    </ContentsFold>
  );
}

function OtherOperationsFold(inputs: PlatformSheetSettingsInputs) {
  const { ports, product, platformCode, listingSetting } = inputs;
  const hasRelinkingPort = ports.listingPageRelinkingServerPort !== undefined;
  return (
    <ContentsFold
      label="ほかの操作"
      contentNames={otherOperationNamesOf({
        isRelistOffered:
          ports.productDetailServerPort !== undefined &&
          relistOfferOf(product.relistOffers, platformCode) !== null,
        isRelinkOffered: choosePagesToShow(listingSetting.listingPages).some((page) =>
          isRelinkOffered(product, listingSetting, page, hasRelinkingPort),
        ),
      })}
    >
      <div className="flex flex-col items-start gap-3 py-2">
        <PlatformRelistAction {...inputs} />
        <PlatformRelinkAction {...inputs} />
      </div>
    </ContentsFold>
  );
}

/** The seller's ways to take single variations, or all of them, off the marketplace. */
function SheetWithdrawalZone(inputs: PlatformSheetSettingsInputs) {
  return (
    <div className="flex flex-col items-end gap-2 border-t border-line pt-4">
      <ListingSwitchRows {...inputs} />
      <PlatformWithdrawalAction {...inputs} />
    </div>
  );
}
