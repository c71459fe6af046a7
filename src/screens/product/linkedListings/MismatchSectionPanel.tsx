import { useMemo, useState } from 'react';
import { priceRangeProblemsInSellerOrder } from '#screens/catalogue/fields/priceFieldPolicy.ts';
import {
  CardTableDensity,
  CardTablePlace,
  CardTableSwitchWidth,
} from '#screens/catalogue/lists/cardTablePolicy.ts';
import {
  LISTING_FIELD_MISMATCH_SCREEN_OPERATIONS,
  PRICE_MISMATCH_SCREEN_OPERATIONS,
} from '#screens/catalogue/operations/productScreenOperations.ts';
import { screenOperationWithValues } from '#screens/catalogue/operations/screenOperation.ts';
import { platformsForNamingOf } from '#screens/catalogue/platforms/platformNames.ts';
import type {
  ListingFieldMismatchResolutionChoice,
  PriceMismatchResolutionChoice,
} from '#screens/catalogue/product/productAnswerEnums.ts';
import type { ListingSetting } from '#screens/catalogue/product/productDetail.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import type { FinalPriceOutsideRange } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { buttonSecondaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { askConfirmation } from '#screens/kit/confirmDialog/confirmDialog.ts';
import { priceRangeProblemText } from '#screens/kit/fields/priceRangeProblemText.ts';
import { YenAmount } from '#screens/kit/fields/YenAmount.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { InfoHint } from '#screens/kit/overlays/InfoHint.tsx';
import { CardTable } from '#screens/kit/tables/CardTable.tsx';
import type { CardTableColumn } from '#screens/kit/tables/cardTableInputs.ts';
import { useScreenDeclaredPlatforms } from '#screens/navigation/declaredPlatformNames.tsx';
import type { MismatchResolutionServerPort } from '#screens/server/listingPages/mismatchResolutionServer.ts';
import { useListingOperation } from '../fields/useListingOperation.ts';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import {
  type ListingFieldMismatch,
  listingFieldMismatchResolutionOf,
  listingFieldMismatchResolutionOutcomeOf,
  MismatchResolutionSendingEnd,
  type PriceMismatch,
  priceMismatchResolutionOutcomeOf,
  resolvePriceMismatchWithConfirmation,
} from './mismatchResolution.ts';
import {
  listingFieldMismatchSectionOf,
  type MismatchedItem,
  type MismatchSection,
  type MismatchValue,
  MismatchValueKind,
  priceMismatchSectionOf,
} from './mismatchSections.ts';
import { useMismatchedValueNames, type ValueNamePorts } from './useMismatchedValueNames.ts';

type PartInputs = Pick<ProductSectionProps, 'readingNumber' | 'account'> & {
  readonly listingPageId: number;
  readonly platformCode: string;
  readonly platformName: string;
  /** Without it the seller only sees what differs. */
  readonly serverPort: MismatchResolutionServerPort | undefined;
};

/** What one listing shows otherwise than Selvio. The seller says which side is right. */
export function MismatchSectionPanel({
  priceMismatch,
  listingFieldMismatch,
  listingFields,
  valueNamePorts,
  ...inputs
}: PartInputs & {
  readonly priceMismatch: PriceMismatch | null;
  readonly listingFieldMismatch: ListingFieldMismatch | null;
  readonly listingFields: ListingSetting['listingFields'];
  readonly valueNamePorts: ValueNamePorts;
}) {
  return (
    <div className="flex flex-col gap-3">
      {priceMismatch && <PriceMismatchPart {...inputs} priceMismatch={priceMismatch} />}
      {listingFieldMismatch && (
        <ListingFieldMismatchPart
          {...inputs}
          listingFieldMismatch={listingFieldMismatch}
          listingFields={listingFields}
          valueNamePorts={valueNamePorts}
        />
      )}
    </div>
  );
}

function PriceMismatchPart({
  priceMismatch,
  listingPageId,
  platformName,
  serverPort,
  ...record
}: PartInputs & { readonly priceMismatch: PriceMismatch }) {
  const declaredPlatforms = useScreenDeclaredPlatforms();
  const [notice, setNotice] = useState<CustomerNotice | null>(null);
  const [pricesOutsideRange, setPricesOutsideRange] = useState<readonly FinalPriceOutsideRange[]>(
    [],
  );
  const { isBusy, run } = useListingOperation({ ...record, setNotice });

  const resolve = async (choice: PriceMismatchResolutionChoice) => {
    if (!serverPort) return;
    setPricesOutsideRange([]);
    const screenOperation = screenOperationWithValues(PRICE_MISMATCH_SCREEN_OPERATIONS[choice], {
      platformName,
    });
    await run(async () => {
      const { end, answer } = await resolvePriceMismatchWithConfirmation(priceMismatch, choice, {
        send: (resolution) =>
          serverPort.resolvePriceMismatch(listingPageId, resolution, screenOperation),
        askUser: askConfirmation,
        platformName,
      });
      const isDeclined = end === MismatchResolutionSendingEnd.DECLINED;
      const outcome = priceMismatchResolutionOutcomeOf(answer, isDeclined);
      setPricesOutsideRange(outcome.finalPricesOutsideRange);
      return outcome;
    });
  };

  const problems = priceRangeProblemsInSellerOrder(
    pricesOutsideRange,
    platformsForNamingOf([], declaredPlatforms),
  );
  return (
    <div className="flex flex-col gap-1">
      <MismatchBox
        section={priceMismatchSectionOf(priceMismatch, platformName)}
        platformName={platformName}
        isBusy={isBusy}
        onChoose={serverPort && resolve}
      />
      {notice && <ScreenNoticeLine notice={notice} />}
      {problems.map((problem) => (
        <p key={problem.listingSwitchId} className="text-xs text-danger">
          {priceRangeProblemText(problem)}
        </p>
      ))}
    </div>
  );
}

function ListingFieldMismatchPart({
  listingFieldMismatch,
  listingFields,
  valueNamePorts,
  listingPageId,
  platformCode,
  platformName,
  serverPort,
  ...record
}: PartInputs & {
  readonly listingFieldMismatch: ListingFieldMismatch;
  readonly listingFields: ListingSetting['listingFields'];
  readonly valueNamePorts: ValueNamePorts;
}) {
  const [notice, setNotice] = useState<CustomerNotice | null>(null);
  const { isBusy, run } = useListingOperation({ ...record, setNotice });
  const namesAnswer = useMismatchedValueNames(
    platformCode,
    listingFieldMismatch,
    listingFields,
    valueNamePorts,
  );

  const resolve = async (choice: ListingFieldMismatchResolutionChoice) => {
    if (!serverPort) return;
    const resolution = listingFieldMismatchResolutionOf(listingFieldMismatch, choice);
    const screenOperation = screenOperationWithValues(
      LISTING_FIELD_MISMATCH_SCREEN_OPERATIONS[choice],
      { platformName },
    );
    await run(async () =>
      listingFieldMismatchResolutionOutcomeOf(
        await serverPort.resolveListingFieldMismatch(listingPageId, resolution, screenOperation),
      ),
    );
  };

  return (
    <div className="flex flex-col gap-1">
      <MismatchBox
        section={listingFieldMismatchSectionOf(listingFieldMismatch, platformCode, platformName, {
          isResolutionConnected: serverPort !== undefined,
          namesAnswer,
        })}
        platformName={platformName}
        isBusy={isBusy}
        onChoose={serverPort && resolve}
      />
      {notice && <ScreenNoticeLine notice={notice} />}
    </div>
  );
}

type MismatchRow = MismatchedItem & { readonly identity: string };

function MismatchBox<Choice extends string>({
  section: { heading, mismatchedItems, holdingNote, holdingHint, choices },
  platformName,
  isBusy,
  onChoose,
}: {
  readonly section: MismatchSection<Choice>;
  readonly platformName: string;
  readonly isBusy: boolean;
  readonly onChoose: ((choice: Choice) => Promise<void>) | undefined;
}) {
  const hasLabels = mismatchedItems.some(({ label }) => label !== null);
  const hasAmounts = mismatchedItems.some(
    ({ selvioValue }) => selvioValue.kind === MismatchValueKind.YEN,
  );
  const columns = useMemo(
    () => columnsOf(platformName, hasLabels, hasAmounts),
    [platformName, hasLabels, hasAmounts],
  );
  return (
    <div
      data-mismatch-section=""
      className="flex flex-col gap-3 rounded-lg border border-warning-line bg-white p-3"
    >
      <h4 className="text-sm font-semibold text-warning">{heading}</h4>
      <CardTable<MismatchRow>
        subjects={mismatchedItems.map((item, position) => ({
          ...item,
          identity: `${position}:${item.label ?? ''}`,
        }))}
        subjectIdentityOf={({ identity }) => identity}
        columns={columns}
        switchWidth={CardTableSwitchWidth.NARROW}
        density={CardTableDensity.COMPACT}
        hasItemLines={false}
      />
      <p className="text-xs text-ink-soft">
        {holdingNote}
        <InfoHint label="選ぶまで送らない" className="ml-1">
          {holdingHint}
        </InfoHint>
      </p>
      {onChoose && (
        <div className="flex flex-wrap gap-2">
          {choices.map(({ choice, label }) => (
            <button
              key={choice}
              type="button"
              disabled={isBusy}
              onClick={() => void onChoose(choice)}
              className={cn(buttonSecondaryClass, buttonSizeClass.medium)}
            >
              {label}
            </button>
          ))}
        </div>
      )}
    </div>
  );
}

function columnsOf(
  platformName: string,
  hasLabels: boolean,
  hasAmounts: boolean,
): readonly CardTableColumn<MismatchRow>[] {
  const valueColumnOf = (
    columnName: 'selvioValue' | 'platformValue',
    heading: string,
  ): CardTableColumn<MismatchRow> => ({
    columnName,
    heading,
    cardLabel: heading,
    place: CardTablePlace.BODY,
    valueOf: (row) => <MismatchValueText value={row[columnName]} />,
    ...(hasAmounts && { headClassName: 'text-right', cellClassName: 'text-right' }),
  });
  const labelColumn: CardTableColumn<MismatchRow> = {
    columnName: 'label',
    heading: '',
    cardLabel: '項目',
    place: CardTablePlace.HEADING,
    isSubjectHeading: true,
    valueOf: ({ label }) => label,
  };
  return [
    ...(hasLabels ? [labelColumn] : []),
    valueColumnOf('selvioValue', 'Selvio'),
    valueColumnOf('platformValue', platformName),
  ];
}

function MismatchValueText({ value }: { readonly value: MismatchValue }) {
  switch (value.kind) {
    case MismatchValueKind.YEN:
      return <YenAmount amount={value.yen} />;
    case MismatchValueKind.TEXT:
      return <span className="wrap-anywhere">{value.text}</span>;
  }
}
