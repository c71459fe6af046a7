import { type ReactNode, useCallback, useEffect, useId, useState } from 'react';
import { BulkOperationKind } from '#executor/jobs/bulkOperationSending/bulkOperationKind.ts';
import { ImportScreenErrorNumber } from '#screens/catalogue/errors/importScreenErrorNumber.ts';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { type NamedPlatform, platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { noticeOfFailedAnswer } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { buttonSecondaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import {
  edgeToEdgeSectionClass,
  edgeToEdgeSectionHeadingClass,
} from '#screens/kit/basics/edgeToEdgeClasses.ts';
import { Input } from '#screens/kit/basics/Input.tsx';
import { useHasBeenInView } from '#screens/kit/conditions/useHasBeenInView.ts';
import { YenAmount } from '#screens/kit/fields/YenAmount.tsx';
import { ReadingFailure } from '#screens/kit/notices/ReadingFailure.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { OperationWindow } from '#screens/kit/windows/OperationWindow.tsx';
import { WindowInitialFocus } from '#screens/kit/windows/windowLooks.ts';
import { useFrameBandsReadingRequest } from '#screens/navigation/frameBandsHandedDown.tsx';
import type { IdLinkingPorts } from '#screens/server/imports/importStartPorts.ts';
import {
  linkCandidateRemarksOf,
  linkCandidatesEmptinessOf,
} from '#screens/server/imports/linkCandidateTexts.ts';
import type { PlatformTraits } from '#screens/server/imports/linkVariationPlan.ts';
import {
  type LinkCandidate,
  type LinkCandidates,
  SnapshotSearchKind,
} from '#screens/server/imports/listingSnapshots.ts';
import { noticeOfError } from '#screens/session/executorRequests/executorRequestResult.ts';
import { AwaitingConfirmationsSection } from './AwaitingConfirmationsSection.tsx';
import { BulkImportResults } from './BulkImportResults.tsx';
import type { StartedImport } from './ImportStartForm.tsx';
import { describeImportStarting } from './importNotices.ts';
import { LinkOrderBody } from './LinkOrderBody.tsx';
import { useLatestAnswer } from './useLatestAnswer.ts';

type LinkCandidatesPanelInputs = {
  readonly ports: IdLinkingPorts;
  readonly product: Pick<ProductDetail, 'productId' | 'variations'>;
  readonly platforms: readonly Pick<NamedPlatform, 'platformCode' | 'platformName'>[];
  /** Null when they aren't known: nothing can be linked then. */
  readonly traits: readonly PlatformTraits[] | null;
  readonly renderAfterCandidates?: (searchedText: string) => ReactNode;
};

const HEADING = 'ID 紐付け';

/** Finds listings of the seller that may be this product, and links them to it. */
export function LinkCandidatesPanel({
  ports,
  product,
  platforms,
  traits,
  renderAfterCandidates,
}: LinkCandidatesPanelInputs) {
  const headingId = useId();
  const { serverPort } = ports;
  const { productId, variations } = product;
  const [enteredText, setEnteredText] = useState('');
  const [searchedText, setSearchedText] = useState('');
  const [answer, setAnswer] = useState<ServerAnswer<LinkCandidates> | null>(null);
  const [linkedListing, setLinkedListing] = useState<LinkCandidate | null>(null);
  const [started, setStarted] = useState<StartedImport | null>(null);
  const askForCandidates = useLatestAnswer();
  const readFrameBands = useFrameBandsReadingRequest();
  const startingNotice = describeImportStarting(traits !== null);

  const search = useCallback(
    (text: string) => {
      setSearchedText(text);
      void askForCandidates(
        () =>
          serverPort.readLinkCandidates(productId, text, ScreenOperation.FIND_ID_LINK_CANDIDATES),
        setAnswer,
      );
    },
    [serverPort, productId, askForCandidates],
  );
  // The panel stands at the foot of a long screen, where few sellers go.
  const { hasBeenInView, ref } = useHasBeenInView<HTMLElement>();
  useEffect(() => {
    if (hasBeenInView) search('');
  }, [hasBeenInView, search]);

  return (
    <section ref={ref} aria-labelledby={headingId} className={edgeToEdgeSectionClass}>
      <h2 id={headingId} className={edgeToEdgeSectionHeadingClass}>
        {HEADING}
      </h2>
      <div className="flex flex-col gap-3 px-4 pb-4">
        <form
          className="flex max-w-xl gap-2"
          onSubmit={(event) => {
            event.preventDefault();
            search(enteredText.trim());
          }}
        >
          <Input
            aria-label="商品名・商品 ID・商品ページの URL"
            placeholder="商品名・商品 ID・URL"
            autoComplete="off"
            value={enteredText}
            onChange={(event) => setEnteredText(event.target.value)}
          />
          <button type="submit" className={cn(buttonSecondaryClass, buttonSizeClass.medium)}>
            探す
          </button>
        </form>
        {startingNotice && <ScreenNoticeLine notice={startingNotice} tone="warning" />}
        {started && started.startedText !== null && (
          <BulkImportResults
            key={started.bulkOperationId}
            ports={ports}
            bulkOperationId={started.bulkOperationId}
            startedText={started.startedText}
            onProgress={() => search(searchedText)}
          />
        )}
        {started?.declineNotices.map((notice) => (
          <ScreenNoticeLine key={notice.text} notice={notice} tone="warning" />
        ))}
        {hasBeenInView && (
          <AwaitingConfirmationsSection
            ports={ports}
            platforms={platforms}
            linkedVariations={variations}
            isImportRunning={started !== null}
          />
        )}
        <Candidates
          answer={answer}
          platforms={platforms}
          isLinkable={traits !== null}
          onLink={setLinkedListing}
          onReread={() => search(searchedText)}
        />
        {renderAfterCandidates?.(searchedText)}
      </div>
      {linkedListing && traits && (
        <OperationWindow
          isOpen
          onClose={() => setLinkedListing(null)}
          title="既存の商品に紐付ける"
          initialFocus={WindowInitialFocus.TITLE}
        >
          <LinkOrderBody
            order={{ listing: linkedListing, productId }}
            platforms={platforms}
            traits={traits}
            starting={{
              ports,
              screenOperation: ScreenOperation.LINK_LISTING_BY_ID_LINKING,
              onClose: () => setLinkedListing(null),
              onStarted: (startedLink) => {
                setLinkedListing(null);
                setStarted(startedLink);
                readFrameBands({
                  bulkOperationId: String(startedLink.bulkOperationId),
                  operationKind: BulkOperationKind.IMPORT,
                  itemCount: 1,
                });
                search(enteredText.trim());
              },
              onUncertain: () => search(searchedText),
            }}
          />
        </OperationWindow>
      )}
    </section>
  );
}

function Candidates({
  answer,
  platforms,
  isLinkable,
  onLink,
  onReread,
}: Pick<LinkCandidatesPanelInputs, 'platforms'> & {
  readonly answer: ServerAnswer<LinkCandidates> | null;
  readonly isLinkable: boolean;
  readonly onLink: (candidate: LinkCandidate) => void;
  readonly onReread: () => void;
}) {
  if (!answer) return <p className="text-xs text-ink-faint">候補を読み込み中…</p>;
  if (answer.kind !== ServerAnswerKind.DONE) {
    return <ReadingFailure notice={noticeOfFailedAnswer(answer)} onReread={onReread} />;
  }
  const { linkCandidates, searchKind } = answer.doneBody;
  const emptinessText = linkCandidatesEmptinessOf(answer.doneBody);
  return (
    <>
      {searchKind === SnapshotSearchKind.UNSEARCHABLE_PAGE_URL && (
        <ScreenNoticeLine notice={noticeOfError(ImportScreenErrorNumber.UNSEARCHABLE_PAGE_URL)} />
      )}
      {emptinessText !== null && <p className="text-xs text-ink-faint">{emptinessText}</p>}
      <ul className="divide-y divide-line empty:hidden">
        {linkCandidates.map((candidate) => (
          <li
            key={candidate.listingSnapshotId}
            // A long list: lines out of view aren't drawn. That clips a line, so it has room for a focus ring.
            className="-mx-1 flex items-center gap-3 px-1 py-2 [contain-intrinsic-height:auto_3.25rem] [content-visibility:auto]"
          >
            <div className="min-w-0 flex-1 wrap-anywhere">
              <p className="text-sm">{candidate.title}</p>
              <p className="text-xs text-ink-faint">
                {platformNameOf(candidate.platformCode, platforms)}・
                <YenAmount amount={candidate.price} />
                {linkCandidateRemarksOf(candidate).map((remark) => `・${remark}`)}
              </p>
            </div>
            <button
              type="button"
              disabled={!isLinkable}
              onClick={() => onLink(candidate)}
              className={cn(buttonSecondaryClass, buttonSizeClass.small)}
            >
              紐付ける
            </button>
          </li>
        ))}
      </ul>
    </>
  );
}
