import { type ReactNode, useState } from 'react';
import { buttonLinkClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { ErrorNumberMark } from '#screens/kit/notices/ErrorNumberMark.tsx';
import { DuplicateProductPairsSheet } from './DuplicateProductPairsSheet.tsx';
import {
  type DuplicateProductPairsEntrance,
  DuplicateProductPairsEntranceKind,
  DuplicateProductPairsReadingKind,
  duplicateProductPairsEntranceOf,
} from './duplicatePairsEntrance.ts';
import type { DuplicateProductPairsPorts } from './duplicateProductPairsPorts.ts';
import { useDuplicateProductPairs } from './useDuplicateProductPairs.ts';

/** One of the lines of what needs attention. */
export function DuplicateProductPairsLineContent({
  entrance,
  onPress,
}: {
  readonly entrance: DuplicateProductPairsEntrance;
  readonly onPress: () => void;
}) {
  return (
    <div className="flex items-center gap-2">
      <span className={cn('min-w-0 flex-1', TEXT_CLASS_OF_KIND[entrance.kind])}>
        {entrance.text}{' '}
        {entrance.notice && (
          <ErrorNumberMark errorNumber={entrance.notice.errorNumber} className="text-current" />
        )}
      </span>
      <button type="button" onClick={onPress} className={buttonLinkClass}>
        {entrance.actionLabel}
      </button>
    </div>
  );
}

const TEXT_CLASS_OF_KIND: Readonly<Record<DuplicateProductPairsEntranceKind, string>> = {
  [DuplicateProductPairsEntranceKind.PAIRS_TO_CHECK]: '',
  [DuplicateProductPairsEntranceKind.ONLY_HIDDEN_PAIRS]: 'text-ink-faint',
  [DuplicateProductPairsEntranceKind.NOT_READ]: 'text-danger',
};

export function useDuplicateProductPairsEntrance(ports: DuplicateProductPairsPorts): {
  /** Null when there is nothing to lead to. */
  readonly entrance: DuplicateProductPairsEntrance | null;
  readonly pressEntrance: () => void;
  /** Always part of the view, open or not. */
  readonly sheet: ReactNode;
} {
  const pairs = useDuplicateProductPairs(ports);
  const [isOpen, setIsOpen] = useState(false);
  const { hiddenIdentities, lastReadPairs, reading } = pairs;
  const isReadAgain =
    reading.kind === DuplicateProductPairsReadingKind.READING && lastReadPairs.length > 0;
  const entrance = duplicateProductPairsEntranceOf(
    isReadAgain ? { kind: DuplicateProductPairsReadingKind.READ, pairs: lastReadPairs } : reading,
    hiddenIdentities,
  );
  return {
    entrance,
    pressEntrance: () => {
      // What is remembered is good enough to be counted, but a merge needs the present stock.
      pairs.reread();
      if (entrance?.kind !== DuplicateProductPairsEntranceKind.NOT_READ) setIsOpen(true);
    },
    sheet: (
      <DuplicateProductPairsSheet
        isOpen={isOpen}
        onClose={() => setIsOpen(false)}
        pairs={pairs}
        ports={ports}
      />
    ),
  };
}
