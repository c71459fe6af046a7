import { useState } from 'react';
import type { StockRestoration } from '#screens/catalogue/product/productEdits.ts';
import {
  ANSWER_SHEET_LEAD_CLASS,
  AnswerSheet,
  AnswerSheetCallout,
  AnswerSheetPlatformTile,
  AnswerSheetSection,
} from '#screens/kit/answers/AnswerSheet.tsx';
import { AnswerSheetActions } from '#screens/kit/answers/AnswerSheetActions.tsx';
import {
  PlatformChoiceLine,
  PlatformChoiceLineList,
} from '#screens/kit/platforms/PlatformChoiceLine.tsx';
import {
  chosenListingPlatformsSentenceOf,
  keptPageNoteOf,
  RELEASED_ACCOUNT_REASON,
  releasedAccountNoteOf,
  StockRestorationAnswer,
  type StockRestorationChoices,
  stockRestorationSendingOf,
} from './stockRestorationAnswer.ts';

const PLATFORMS_HEADING = '出品するフリマ';

/** Asks where a variation is listed again whose stock comes back. */
export function StockRestorationDialog({
  isOpen,
  stockAfter,
  choices,
  onSettle,
}: {
  readonly isOpen: boolean;
  readonly stockAfter: number;
  readonly choices: StockRestorationChoices;
  /** Takes null when the seller gives up: the stock stays 0. */
  readonly onSettle: (stockRestoration: StockRestoration | null) => void;
}) {
  const [chosenIds, setChosenIds] = useState<ReadonlySet<number>>(new Set());
  const { choosablePlatforms, releasedAccountPlatforms } = choices;
  const notes = [keptPageNoteOf(choices), releasedAccountNoteOf(choices)];
  const sendingOf = (answer: StockRestorationAnswer) =>
    stockRestorationSendingOf({ answer, stockAfter, chosenListingSwitchIds: chosenIds }, choices);
  const settleWith = (answer: StockRestorationAnswer) => {
    const sending = sendingOf(answer);
    if (sending.isAllowed) onSettle(sending.stockRestoration);
  };
  const listing = sendingOf(StockRestorationAnswer.LIST_ON_CHOSEN_PLATFORMS);

  return (
    <AnswerSheet
      isOpen={isOpen}
      title={`在庫を ${stockAfter} に戻します`}
      onClose={() => onSettle(null)}
    >
      {notes.map((note) => note && <AnswerSheetCallout key={note} text={note} />)}
      {choosablePlatforms.length === 0 ? (
        <p className={ANSWER_SHEET_LEAD_CLASS}>出品できるフリマはありません。</p>
      ) : (
        <AnswerSheetSection heading={PLATFORMS_HEADING}>
          <PlatformChoiceLineList groupLabel={PLATFORMS_HEADING}>
            {choosablePlatforms.map(({ listingSwitchId, ...platform }) => (
              <PlatformChoiceLine
                key={listingSwitchId}
                choice={{ platform, isChosen: chosenIds.has(listingSwitchId) }}
                platformMark={<AnswerSheetPlatformTile platform={platform} />}
                onChosenChange={(isChosen) =>
                  setChosenIds((ids) => {
                    const otherIds = [...ids].filter((id) => id !== listingSwitchId);
                    return new Set(isChosen ? [...otherIds, listingSwitchId] : otherIds);
                  })
                }
              />
            ))}
            {releasedAccountPlatforms.map((platform) => (
              <PlatformChoiceLine
                key={platform.platformCode}
                choice={{
                  platform,
                  isChosen: false,
                  unavailableReason: RELEASED_ACCOUNT_REASON,
                }}
                platformMark={<AnswerSheetPlatformTile platform={platform} />}
                onChosenChange={() => {}}
              />
            ))}
          </PlatformChoiceLineList>
        </AnswerSheetSection>
      )}
      <AnswerSheetActions
        onDismiss={() => onSettle(null)}
        secondaryOperation={{
          label: '在庫だけ戻す',
          onPress: () => settleWith(StockRestorationAnswer.RESTORE_STOCK_ONLY),
        }}
        decidingOperation={{
          label: '出品する',
          onPress: () => settleWith(StockRestorationAnswer.LIST_ON_CHOSEN_PLATFORMS),
          unavailableReason: listing.isAllowed ? '' : listing.blockedReason,
        }}
        footnote={chosenListingPlatformsSentenceOf(choices, chosenIds) ?? undefined}
      />
    </AnswerSheet>
  );
}
