import { ChevronDownIcon, InfoIcon } from 'lucide-react';
import { useState } from 'react';
import type {
  ExclusionReasonGroup,
  OperationResultPhrasing,
  OperationResultSummary,
  SetAsideResultGroup,
} from '#screens/catalogue/notices/operationResultPolicy.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import {
  focusRingClass,
  focusRingInsideClass,
  surfaceClass,
} from '#screens/kit/basics/controlClasses.ts';
import { LinkConfirmingLeaving } from '#screens/navigation/leaving/LinkConfirmingLeaving.tsx';
import { NoticeText, ScreenNoticeLine } from './ScreenNoticeLine.tsx';

type ProductOpening = { readonly path: string; readonly label: string };

type PlainInputs = {
  readonly summary: OperationResultSummary;
  readonly headings: { readonly included: string; readonly excluded: string };
  readonly phrasing?: undefined;
};

type PhrasedInputs = {
  readonly summary: OperationResultSummary;
  readonly phrasing: OperationResultPhrasing;
  /** The count sentence cut around the figure that is to stand out. */
  readonly countSentenceParts?: {
    readonly before: string;
    readonly figure: string;
    readonly after: string;
  };
  readonly setAsideGroups?: readonly SetAsideResultGroup[];
  readonly setAsideListingGroups?: readonly SetAsideResultGroup[];
  readonly productOpeningOf?: (group: ExclusionReasonGroup) => ProductOpening | null;
};

/** What an operation over many targets includes, and what it leaves out for which reason. */
export function OperationResultList(inputs: PlainInputs | PhrasedInputs) {
  return inputs.phrasing ? <PhrasedResults {...inputs} /> : <PlainResults {...inputs} />;
}

function PlainResults({ summary, headings }: PlainInputs) {
  return (
    <div className="flex max-h-80 flex-col gap-4 overflow-y-auto">
      <section className="flex flex-col gap-1">
        <h3 className="text-sm font-medium">
          {headings.included}（{summary.includedCount} 件）
        </h3>
        {summary.includedCount > 0 && <Names names={summary.includedTargetNames} />}
      </section>
      {summary.excludedCount > 0 && (
        <section className="flex flex-col gap-1">
          <h3 className="text-sm font-medium">
            {headings.excluded}（{summary.excludedCount} 件）
          </h3>
          <ul className="flex flex-col gap-3">
            {summary.exclusionReasonGroups.map(({ notice, targetNames }) => (
              <li key={identityOf(notice)} className="flex flex-col gap-0.5">
                <ScreenNoticeLine notice={notice} tone="warning" />
                <Names names={targetNames} />
              </li>
            ))}
          </ul>
        </section>
      )}
    </div>
  );
}

function PhrasedResults({
  summary,
  phrasing,
  countSentenceParts,
  setAsideGroups = [],
  setAsideListingGroups = [],
  productOpeningOf,
}: PhrasedInputs) {
  const setAsideCount = setAsideGroups.reduce((sum, { count }) => sum + count, 0);
  const isLabelShown = summary.excludedCount + setAsideCount > 0;
  const hasSetAsideListings = setAsideListingGroups.length > 0;
  return (
    <div data-operation-result-summary="" className={cn(surfaceClass, 'overflow-clip')}>
      <p data-count-sentence="" className="px-4 py-3 text-sm leading-6">
        {countSentenceParts ? (
          <>
            <span className="sr-only">{phrasing.countSentence}</span>
            <span aria-hidden="true">
              {countSentenceParts.before}
              <strong data-count-figure="" className="text-lg font-semibold tabular-nums">
                {countSentenceParts.figure}
              </strong>
              {countSentenceParts.after}
            </span>
          </>
        ) : (
          phrasing.countSentence
        )}
      </p>
      {(isLabelShown || hasSetAsideListings) && (
        <div
          data-excluded-section=""
          className="flex flex-col gap-3 border-t border-warning-line bg-warning-ground px-4 py-3 text-warning"
        >
          {isLabelShown && (
            <div>
              <h3 className="text-sm font-semibold">{phrasing.excludedCountLabel}</h3>
              <ul className={reasonListClass}>
                {summary.exclusionReasonGroups.map((group) => (
                  <ReasonItem
                    key={identityOf(group.notice)}
                    notice={group.notice}
                    count={group.targetNames.length}
                    names={group.targetNames}
                    opening={productOpeningOf?.(group)}
                  />
                ))}
                {setAsideGroups.map((group) => (
                  <ReasonItem key={`aside:${identityOf(group.notice)}`} {...group} />
                ))}
              </ul>
            </div>
          )}
          {hasSetAsideListings && (
            <div
              data-set-aside-listings=""
              className={cn(isLabelShown && 'border-t border-warning-line pt-3')}
            >
              <h3 className="text-sm font-semibold">{phrasing.setAsideListingsLabel}</h3>
              <ul className={reasonListClass}>
                {setAsideListingGroups.map((group) => (
                  <ReasonItem key={identityOf(group.notice)} {...group} />
                ))}
              </ul>
            </div>
          )}
        </div>
      )}
      {summary.includedCount > 0 && (
        <IncludedNames label={phrasing.includedNamesLabel} names={summary.includedTargetNames} />
      )}
    </div>
  );
}

const reasonListClass = 'divide-y divide-warning-line [&>li]:py-2 [&>li:last-child]:pb-0';

function ReasonItem({
  notice,
  count,
  names,
  opening,
}: SetAsideResultGroup & { readonly opening?: ProductOpening | null }) {
  return (
    <li className="flex flex-col gap-1 text-xs">
      <div data-exclusion-reason="" className="flex items-start gap-1.5">
        <InfoIcon aria-hidden="true" className="mt-px size-4 shrink-0" />
        <p className="min-w-0 flex-1">
          <NoticeText notice={notice} />
        </p>
        <span
          data-exclusion-count=""
          className="shrink-0 font-medium whitespace-nowrap tabular-nums"
        >
          {count} 件
        </span>
      </div>
      <Names names={names} className="pl-5.5" />
      {opening && (
        <LinkConfirmingLeaving
          to={opening.path}
          data-touch-hit-area=""
          className={cn(
            'ml-5.5 self-start rounded-xs font-medium underline underline-offset-2',
            focusRingClass,
          )}
        >
          {opening.label}
        </LinkConfirmingLeaving>
      )}
    </li>
  );
}

function IncludedNames({
  label,
  names,
}: {
  readonly label: string;
  readonly names: readonly string[];
}) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <div className="border-t border-line">
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
        className={cn(
          'flex min-h-11 w-full items-center justify-between gap-2 px-4 text-left text-sm hover:bg-hover active:bg-pressed',
          focusRingInsideClass,
        )}
      >
        {label}
        <ChevronDownIcon
          aria-hidden="true"
          className={cn(
            'size-4 shrink-0 text-mark motion-safe:transition-transform',
            isOpen && 'rotate-180',
          )}
        />
      </button>
      {isOpen && <Names names={names} className="px-4 pb-3" />}
    </div>
  );
}

function Names({
  names,
  className,
}: {
  readonly names: readonly string[];
  readonly className?: string;
}) {
  return <p className={cn('text-xs wrap-anywhere text-ink-soft', className)}>{names.join('・')}</p>;
}

/** No two groups of one list have the same number and text. */
function identityOf({ errorNumber, text }: CustomerNotice): string {
  return `${errorNumber}:${text}`;
}
