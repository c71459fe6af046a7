import { useCallback, useEffect, useId, useState } from 'react';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  buttonChoiceRowClass,
  buttonSecondaryClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { accentSelectedClass, fieldLabelClass } from '#screens/kit/basics/controlClasses.ts';
import { Input } from '#screens/kit/basics/Input.tsx';
import { keepEnterInsideField } from '#screens/kit/basics/pressRules.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { ListingPhoto } from '#screens/kit/photos/ListingPhoto.tsx';
import type { LinkTargetProduct } from '#screens/server/imports/linkVariationPlan.ts';
import type { ListingPageRelinkingServerPort } from '#screens/server/listingPages/listingPageRelinkingServer.ts';
import { BUNDLE_AS_LINK_TARGET_TEXT, RELINK_TEXTS } from './linkedListingTexts.ts';
import { useLatestAnswer } from './useLatestAnswer.ts';

type SearchPort = Pick<
  ListingPageRelinkingServerPort,
  'searchLinkTargetCandidates' | 'readLinkTargetProduct'
>;
type CandidatesAnswer = Awaited<ReturnType<SearchPort['searchLinkTargetCandidates']>>;

/** Finds the product that a listing is linked to from now on. */
export function LinkTargetSearch({
  port,
  label = RELINK_TEXTS.targetProductLegend,
  excludedProductId = null,
  onChoose,
}: {
  readonly port: SearchPort;
  readonly label?: string;
  /** The product that has the listing. */
  readonly excludedProductId?: number | null;
  /** Null until the product that was chosen last is read, and again after a search. */
  readonly onChoose: (product: LinkTargetProduct | null) => void;
}) {
  const inputId = useId();
  const [chosenProductId, setChosenProductId] = useState<number | null>(null);
  const [searchText, setSearchText] = useState('');
  const [candidatesAnswer, setCandidatesAnswer] = useState<CandidatesAnswer | null>(null);
  const [readingNotice, setReadingNotice] = useState<CustomerNotice | null>(null);
  const [isBundleChosen, setIsBundleChosen] = useState(false);
  const askForCandidates = useLatestAnswer();
  const askForProduct = useLatestAnswer();

  const search = useCallback(
    (text: string) =>
      void askForCandidates(
        () => port.searchLinkTargetCandidates(text.trim()),
        setCandidatesAnswer,
      ),
    [port, askForCandidates],
  );
  useEffect(() => search(''), [search]);

  const choose = (productId: number | null) => {
    setChosenProductId(productId);
    setReadingNotice(null);
    setIsBundleChosen(false);
    onChoose(null);
    void askForProduct(
      async () => (productId === null ? null : port.readLinkTargetProduct(productId)),
      (answer) => {
        if (answer?.kind === ServerAnswerKind.DONE) {
          if (answer.doneBody.isBundle) setIsBundleChosen(true);
          else onChoose(answer.doneBody);
        } else if (answer) {
          setReadingNotice(noticeOfFailedAnswer(answer));
        }
      },
    );
  };
  const searchAnew = () => {
    // A product that is no longer in the list must not stay chosen.
    choose(null);
    setCandidatesAnswer(null);
    search(searchText);
  };

  return (
    <div className="flex flex-col gap-2">
      <label htmlFor={inputId} className={fieldLabelClass}>
        {label}
      </label>
      <div className="flex gap-2">
        <Input
          id={inputId}
          placeholder="商品名"
          value={searchText}
          onChange={(event) => setSearchText(event.target.value)}
          onKeyDown={(event) => keepEnterInsideField(event, searchAnew)}
        />
        <button
          type="button"
          onClick={searchAnew}
          className={cn(buttonSecondaryClass, buttonSizeClass.medium)}
        >
          探す
        </button>
      </div>
      {readingNotice && <ScreenNoticeLine notice={readingNotice} />}
      {isBundleChosen && (
        <p role="alert" className="text-xs leading-5 text-warning">
          {BUNDLE_AS_LINK_TARGET_TEXT}
        </p>
      )}
      <Candidates
        answer={candidatesAnswer}
        excludedProductId={excludedProductId}
        chosenProductId={chosenProductId}
        onChoose={choose}
      />
    </div>
  );
}

function Candidates({
  answer,
  excludedProductId,
  chosenProductId,
  onChoose,
}: {
  readonly answer: CandidatesAnswer | null;
  readonly excludedProductId: number | null;
  readonly chosenProductId: number | null;
  readonly onChoose: (productId: number) => void;
}) {
  const listId = useId();
  if (!answer) return <p className="text-xs text-ink-faint">商品を読み込み中…</p>;
  if (answer.kind !== ServerAnswerKind.DONE) {
    return <ScreenNoticeLine notice={noticeOfFailedAnswer(answer)} />;
  }
  const candidates = answer.doneBody.filter(({ productId }) => productId !== excludedProductId);
  if (candidates.length === 0) {
    return <p className="text-xs text-ink-faint">当てはまる商品がありません。</p>;
  }
  return (
    <ul className="-m-1 flex max-h-56 flex-col gap-1 overflow-y-auto p-1">
      {candidates.map(({ productId, productName, imageUrl, stock, isTrashed }) => {
        const isChosen = productId === chosenProductId;
        const noteId = `${listId}-${productId}`;
        return (
          <li key={productId}>
            <button
              type="button"
              aria-pressed={isChosen}
              aria-label={productName}
              aria-describedby={noteId}
              disabled={isTrashed}
              onClick={() => onChoose(productId)}
              className={cn(
                buttonChoiceRowClass,
                buttonSizeClass.medium,
                'w-full',
                isChosen && [accentSelectedClass, 'bg-accent-ground'],
              )}
            >
              <ListingPhoto imageUrl={imageUrl} sizeClass="size-10" />
              <span className="min-w-0 flex-1 wrap-anywhere">{productName}</span>
              <span id={noteId} className="text-xs text-ink-soft">
                {isTrashed ? 'ゴミ箱にあります' : `在庫 ${stock}`}
              </span>
            </button>
          </li>
        );
      })}
    </ul>
  );
}
