import { ArrowDownIcon, ArrowUpIcon, PlusIcon, XIcon } from 'lucide-react';
import { useId } from 'react';
import type {
  StockPriceSectionValues,
  VariationStock,
} from '#screens/catalogue/product/detailSectionValues.ts';
import { SaveEnd } from '#screens/catalogue/saving/savedField.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  buttonLinkClass,
  buttonPrimaryClass,
  buttonQuietClass,
  buttonSecondaryClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { Input } from '#screens/kit/basics/Input.tsx';
import { keepEnterInsideField } from '#screens/kit/basics/pressRules.ts';
import { useInputNotice } from '#screens/kit/fields/useInputNotice.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { ActionButton } from '#screens/kit/operations/ActionButton.tsx';
import { IconOnlyButton } from '#screens/kit/operations/IconOnlyButton.tsx';
import { useSavedField } from '#screens/kit/saving/useSavedField.ts';
import { type SavingPlace, useSavingPlace } from '#screens/kit/saving/useSavingPlace.ts';
import { usePlatformsForNaming } from '#screens/navigation/declaredPlatformNames.tsx';
import type { ProductDetailServerPort } from '#screens/server/product/productDetailScreenServer.ts';
import { sendWithRequestedConfirmation } from '#screens/server/product/requestedConfirmationSending.ts';
import {
  type AllocationEditingLine,
  AllocationMove,
  addableAllocationLinesOf,
  allocationEditingLinesOf,
  type DetailedAllocation,
  DetailedAllocationSaveKind,
  decideDetailedAllocationSave,
  isListingElsewhere,
  listingSwitchesOutsidePriorityOrderOf,
  moveAllocationLine,
  OUTSIDE_PRIORITY_ORDER_TEXT,
} from './detailedAllocation.ts';
import { saveWithListing } from './savingBeforeListing.ts';

type DetailedAllocationPanelInputs = {
  readonly facts: VariationStock &
    Pick<StockPriceSectionValues, 'selectedPlatforms' | 'platformNames'>;
  readonly serverPort: Pick<
    ProductDetailServerPort,
    'saveDetailedAllocation' | 'disableDetailedAllocation' | 'appendListingSwitchToPriorityOrder'
  >;
  /** Called after a marketplace was to be added to the saved order, with the reason if that failed. */
  readonly onAppended: (notice: CustomerNotice | null) => void;
  /** Changes with every read, also with one that gave the same allocation. */
  readonly readRevision?: number;
  /** Keeps what the seller arranges while the panel is closed. */
  readonly savingPlace?: SavingPlace;
};

/** Which marketplace gets the pieces of a variation first, and how many. Saved by its button. */
export function DetailedAllocationPanel({
  facts,
  serverPort,
  onAppended,
  readRevision = 0,
  savingPlace,
}: DetailedAllocationPanelInputs) {
  const { variationId, detailedAllocation, listingSwitches, ...platforms } = facts;
  const headingId = useId();
  const { selectedPlatforms, platformNames } = usePlatformsForNaming(
    platforms.selectedPlatforms,
    platforms.platformNames,
  );
  const { inputNotice, setRefusal } = useInputNotice();
  const place = useSavingPlace(savingPlace, readRevision);

  // A saved field keeps one text; here it is the whole order, and whether it is in use.
  const { value, text, enterText, choose, unsavedNotice } = useSavedField<string>({
    read: { value: allocationTextOf(detailedAllocation), readingNumber: readRevision },
    textOf: (allocationText) => {
      const read = allocationIn(allocationText);
      const lines = allocationEditingLinesOf(read, listingSwitches, selectedPlatforms);
      return arrangementTextOf({ isEnabled: read.isEnabled, lines });
    },
    readText: () => null, // the buttons choose what is saved
    save: (allocationText) => {
      const newAllocation = allocationIn(allocationText);
      const { isEnabled, priorityOrder } = newAllocation;
      const send = () =>
        sendWithRequestedConfirmation(
          (isConfirmed) =>
            isEnabled
              ? serverPort.saveDetailedAllocation(variationId, priorityOrder, isConfirmed)
              : serverPort.disableDetailedAllocation(variationId, isConfirmed),
          platformNames,
        );
      const after = { ...facts, detailedAllocation: newAllocation };
      return isListingElsewhere(listingSwitches, facts, after)
        ? saveWithListing(place, send)
        : send();
    },
    isSavedByButton: true,
    place,
  });
  const allocation = allocationIn(value);
  const { isEnabled, lines } = arrangementIn(text);
  const changeLines = (newLines: readonly AllocationEditingLine[]) =>
    enterText(arrangementTextOf({ isEnabled, lines: newLines }));
  const addableLines = addableAllocationLinesOf(lines, listingSwitches, selectedPlatforms);
  const decision = decideDetailedAllocationSave(lines, listingSwitches);
  const notice = inputNotice ?? unsavedNotice;

  const save = () => {
    const isRefused = decision.kind === DetailedAllocationSaveKind.REFUSED_INPUT;
    setRefusal(isRefused ? decision.errorDescription : null);
    if (decision.kind === DetailedAllocationSaveKind.SAVE) {
      choose(allocationTextOf({ isEnabled: true, priorityOrder: decision.priorityOrder }));
    }
  };
  const append = async (listingSwitchId: number) => {
    const listing = await place.account.listing(
      () =>
        sendWithRequestedConfirmation(
          (isConfirmed) =>
            serverPort.appendListingSwitchToPriorityOrder(listingSwitchId, isConfirmed),
          platformNames,
        ),
      place,
    );
    const { notice } = listing.isSent ? listing.answer : listing;
    onAppended(notice);
    const typedText = place.account.fieldOf(place.fieldId).typedText();
    const isAppended = listing.isSent && listing.answer.end === SaveEnd.SAVED;
    if (!isAppended || typedText === null) return;
    // Else saving what the seller is arranging would take the marketplace out again.
    const { lines: typedLines } = arrangementIn(typedText);
    changeLines([
      ...typedLines,
      ...addableAllocationLinesOf(typedLines, listingSwitches, selectedPlatforms).filter(
        (line) => line.listingSwitchId === listingSwitchId,
      ),
    ]);
  };

  return (
    <section
      aria-label="詳細設定"
      className="flex flex-col gap-3 rounded-lg border border-line bg-canvas p-3"
    >
      <h4 id={headingId} className="text-xs font-semibold">
        この順に在庫を割り当てます
      </h4>
      {listingSwitchesOutsidePriorityOrderOf(allocation, listingSwitches, selectedPlatforms).map(
        ({ listingSwitchId, platformName }) => (
          <p key={listingSwitchId} className="text-xs text-warning">
            {platformName}: {OUTSIDE_PRIORITY_ORDER_TEXT}
            <button
              type="button"
              onClick={() => void place.account.enqueue(place.lane, () => append(listingSwitchId))}
              className={buttonLinkClass}
            >
              並びの最後に足す
            </button>
          </p>
        ),
      )}
      {lines.length > 0 && (
        <ol aria-labelledby={headingId} className="flex flex-col gap-2">
          {lines.map((line) => (
            <AllocationLine key={line.listingSwitchId} {...{ line, lines, changeLines }} />
          ))}
        </ol>
      )}
      {addableLines.length > 0 && (
        <div className="flex flex-wrap gap-2">
          {addableLines.map((line) => (
            <button
              key={line.listingSwitchId}
              type="button"
              aria-label={`＋ ${line.platformName}`}
              onClick={() => changeLines([...lines, line])}
              className={cn(buttonSecondaryClass, buttonSizeClass.small)}
            >
              <PlusIcon aria-hidden="true" />
              {line.platformName}
            </button>
          ))}
        </div>
      )}
      {notice && <ScreenNoticeLine notice={notice} />}
      <div className="flex flex-wrap justify-end gap-2">
        {allocation.isEnabled && (
          <button
            type="button"
            onClick={() => choose(allocationTextOf({ ...allocation, isEnabled: false }))}
            className={buttonQuietClass}
          >
            使わないに戻す
          </button>
        )}
        <ActionButton
          blockedReason={
            decision.kind === DetailedAllocationSaveKind.BLOCKED
              ? decision.blockedReason
              : undefined
          }
          onClick={save}
          className={cn(buttonPrimaryClass, buttonSizeClass.medium)}
        >
          詳細設定を保存
        </ActionButton>
      </div>
    </section>
  );
}

function AllocationLine({
  line: { listingSwitchId, platformName, enteredText },
  lines,
  changeLines,
}: {
  readonly line: AllocationEditingLine;
  readonly lines: readonly AllocationEditingLine[];
  readonly changeLines: (lines: readonly AllocationEditingLine[]) => void;
}) {
  const move = (direction: AllocationMove) =>
    changeLines(moveAllocationLine(lines, listingSwitchId, direction));
  return (
    <li className="flex items-center gap-2 text-sm">
      <span className="min-w-0 flex-1 wrap-anywhere">{platformName}</span>
      <Input
        inputMode="numeric"
        autoComplete="off"
        aria-label={`${platformName}に出す数`}
        value={enteredText}
        onChange={(event) =>
          changeLines(
            lines.map((one) =>
              one.listingSwitchId === listingSwitchId
                ? { ...one, enteredText: event.target.value }
                : one,
            ),
          )
        }
        onKeyDown={(event) => keepEnterInsideField(event)}
        className="w-16 text-right tabular-nums"
      />
      <span className="flex">
        <IconOnlyButton
          label="上へ"
          icon={ArrowUpIcon}
          onClick={() => move(AllocationMove.UPWARD)}
        />
        <IconOnlyButton
          label="下へ"
          icon={ArrowDownIcon}
          onClick={() => move(AllocationMove.DOWNWARD)}
        />
        <IconOnlyButton
          label="並びから外す"
          icon={XIcon}
          onClick={() =>
            changeLines(lines.filter((one) => one.listingSwitchId !== listingSwitchId))
          }
        />
      </span>
    </li>
  );
}

function allocationTextOf({ isEnabled, priorityOrder }: DetailedAllocation): string {
  return JSON.stringify({
    isEnabled,
    priorityOrder: priorityOrder.map(({ listingSwitchId, enteredQuantity }) => ({
      listingSwitchId,
      enteredQuantity,
    })),
  });
}

function allocationIn(allocationText: string): DetailedAllocation {
  return JSON.parse(allocationText);
}

type Arrangement = {
  readonly isEnabled: boolean;
  readonly lines: readonly AllocationEditingLine[];
};

function arrangementTextOf({ isEnabled, lines }: Arrangement): string {
  return JSON.stringify({ isEnabled, lines });
}

function arrangementIn(arrangementText: string): Arrangement {
  return JSON.parse(arrangementText);
}
