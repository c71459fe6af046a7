import { useEffect, useState } from 'react';
import type { CandidatesPort } from '#screens/catalogue/listingFieldChoices/categoryFit.ts';
import { chosenCandidateDisplayOf } from '#screens/catalogue/listingFieldChoices/chosenCandidate.ts';
import { listingFieldCandidateSearchingOf } from '#screens/catalogue/listingFieldChoices/listingFieldCandidateSearching.ts';
import { unusableChosenChoiceGuideOf } from '#screens/catalogue/listingFieldChoices/listingFieldCandidates.ts';
import { LISTING_FIELD_CANDIDATES_READING_TEXT } from '#screens/catalogue/listingFieldChoices/listingFieldChoiceWay.ts';
import {
  SummaryListFrame,
  SummaryOpeningKind,
  SummaryPlacement,
  SummaryTone,
} from '#screens/catalogue/lists/summaryLinePolicy.ts';
import { defaultClosingNoticeOf } from '#screens/catalogue/product/listingClosingNotices.ts';
import { useChosenCandidateReading } from '#screens/kit/choicePickers/useChosenCandidateReading.ts';
import { SavedMark, useSavedMark } from '#screens/kit/operations/SavedMark.tsx';
import { SummaryLine } from '#screens/kit/summaryLines/SummaryLine.tsx';
import { SummaryLineList } from '#screens/kit/summaryLines/SummaryLineList.tsx';
import { ListingFieldDefaultWindow } from './ListingFieldDefaultWindow.tsx';
import {
  listingFieldDefaultInputsOf,
  listingFieldDefaultValueTextOf,
} from './listingFieldDefaults.ts';
import {
  type ListingFieldDefaultLine,
  type ListingFieldDefaultLineGroup,
  useListingFieldDefaultLines,
} from './useListingFieldDefaultLines.ts';

/** What a listing on the marketplace takes where its product has no value of its own. */
export function ListingFieldDefaultLines(lineGroup: ListingFieldDefaultLineGroup) {
  const { listingFieldChoicesPort, listingFieldOptionsPort } = lineGroup.ports;
  const canChoose = listingFieldChoicesPort || listingFieldOptionsPort;
  return canChoose && listingFieldDefaultInputsOf(lineGroup.platformCode).length > 0 ? (
    <Lines {...lineGroup} />
  ) : null;
}

function Lines(lineGroup: ListingFieldDefaultLineGroup) {
  const { platformCode, platformName, editing } = lineGroup;
  const lines = useListingFieldDefaultLines(lineGroup);
  const closingNotice = defaultClosingNoticeOf({
    platformCode,
    platformName,
    defaultListingFields: editing.currentDefaultListingFields,
  });
  return (
    <div className="flex flex-col gap-2">
      <div className="flex items-center justify-between gap-2">
        <p className="text-sm font-medium">このフリマの出品の既定値</p>
        <SavedMarkOfEdits savedEditCount={editing.savedEditCount} />
      </div>
      <SummaryLineList listLabel={`${platformName}の出品の既定値`} frame={SummaryListFrame.PANEL}>
        {lines.map((line) => (
          <DefaultLine key={line.fieldInput.fieldName} {...line} />
        ))}
      </SummaryLineList>
      {closingNotice && <p className="text-xs text-warning">{closingNotice}</p>}
    </div>
  );
}

function SavedMarkOfEdits({ savedEditCount }: { readonly savedEditCount: number }) {
  const { isSavedMarkShown, showSavedMark } = useSavedMark();
  useEffect(() => {
    if (savedEditCount > 0) showSavedMark();
  }, [savedEditCount, showSavedMark]);
  return <SavedMark isShown={isSavedMarkShown} text="保存しました" />;
}

function DefaultLine(line: ListingFieldDefaultLine) {
  const { candidates, enteredText, isNoneChosen, fieldInput, lineGroup } = line;
  const valueText = listingFieldDefaultValueTextOf({
    candidates,
    enteredText,
    isNoneChosen,
    fieldLabel: fieldInput.label,
  });
  const { listingFieldCandidatesPort } = lineGroup.ports;
  return valueText === null && listingFieldCandidatesPort ? (
    <SearchedValueLine {...line} candidatesPort={listingFieldCandidatesPort} />
  ) : (
    <LineWithValue {...line} valueText={valueText ?? LISTING_FIELD_CANDIDATES_READING_TEXT} />
  );
}

function SearchedValueLine({
  candidatesPort,
  ...line
}: ListingFieldDefaultLine & { readonly candidatesPort: CandidatesPort }) {
  const { enteredText, fieldInput, lineGroup } = line;
  const { chosenReading } = useChosenCandidateReading(
    enteredText,
    listingFieldCandidateSearchingOf(candidatesPort, {
      platformCode: lineGroup.platformCode,
      fieldInput,
      categoryText: '',
    }),
  );
  const { chosenText } = chosenCandidateDisplayOf(chosenReading, enteredText, fieldInput.label);
  return <LineWithValue {...line} valueText={chosenText ?? ''} />;
}

function LineWithValue({
  valueText,
  lineGroup,
  choose,
  ...line
}: ListingFieldDefaultLine & { readonly valueText: string }) {
  const [isOpen, setIsOpen] = useState(false);
  const unusableGuide = unusableChosenChoiceGuideOf(line.candidates, line.enteredText);
  return (
    <>
      <SummaryLine
        label={line.fieldInput.label}
        description={unusableGuide ?? undefined}
        summary={valueText}
        summaryTone={unusableGuide ? SummaryTone.ATTENTION : SummaryTone.PLAIN}
        summaryPlacement={SummaryPlacement.BELOW_LABEL_ON_NARROW}
        opening={{ kind: SummaryOpeningKind.PRESS, onPress: () => setIsOpen(true) }}
      />
      <ListingFieldDefaultWindow
        {...line}
        platformCode={lineGroup.platformCode}
        platformName={lineGroup.platformName}
        candidatesPort={lineGroup.ports.listingFieldCandidatesPort}
        isSending={lineGroup.editing.isSending}
        notice={lineGroup.editing.notice}
        onChoose={choose}
        isOpen={isOpen}
        onClose={() => setIsOpen(false)}
      />
    </>
  );
}
