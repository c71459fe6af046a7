import { useCallback, useEffect, useRef, useState } from 'react';
import {
  type DuplicateProductPair,
  duplicateProductPairIdentityOf,
} from '#screens/catalogue/productList/duplicateProductPair.ts';
import { useRereadOnScreenReturn } from '#screens/navigation/rereads/screenRereads.ts';
import {
  type DuplicateProductPairsReading,
  DuplicateProductPairsReadingKind,
  type FinishedPairsReading,
  readEveryDuplicateProductPair,
} from './duplicatePairsEntrance.ts';
import type { DuplicateProductPairsPorts } from './duplicateProductPairsPorts.ts';

export type DuplicateProductPairs = {
  readonly reading: DuplicateProductPairsReading;
  /** Stay on show while the pairs are read again, and when that fails. */
  readonly lastReadPairs: readonly DuplicateProductPair[];
  readonly hiddenIdentities: ReadonlySet<string>;
  readonly reread: () => void;
  readonly hide: (pair: DuplicateProductPair) => void;
  readonly restoreAll: () => void;
};

/** Looking through the whole catalogue takes long, and the seller comes to the list many times an hour. */
const READ_AGAIN_AFTER_MILLISECONDS = 10 * 60_000;

/** For as long as the window lives. */
let remembered: {
  readonly reading: FinishedPairsReading;
  readonly readAt: number;
  /** Of the last reading that succeeded. */
  readonly pairs: readonly DuplicateProductPair[];
} | null = null;

export function useDuplicateProductPairs({
  readingPort,
  hidingMemory,
}: Pick<DuplicateProductPairsPorts, 'readingPort' | 'hidingMemory'>): DuplicateProductPairs {
  const [reading, setReading] = useState<DuplicateProductPairsReading>(
    remembered?.reading ?? { kind: DuplicateProductPairsReadingKind.READING },
  );
  const [lastReadPairs, setLastReadPairs] = useState(remembered?.pairs ?? []);
  const [hiddenIdentities, setHiddenIdentities] = useState(hidingMemory.recall);
  const latestRound = useRef(0);

  const reread = useCallback(async () => {
    latestRound.current += 1;
    const round = latestRound.current;
    setReading({ kind: DuplicateProductPairsReadingKind.READING });
    const result = await readEveryDuplicateProductPair(readingPort);
    if (round !== latestRound.current) return;
    const pairs =
      result.kind === DuplicateProductPairsReadingKind.READ
        ? result.pairs
        : (remembered?.pairs ?? []);
    remembered = { reading: result, readAt: Date.now(), pairs };
    setReading(result);
    setLastReadPairs(pairs);
  }, [readingPort]);
  const rereadIfDue = useCallback(() => {
    if (isReadingDue()) void reread();
  }, [reread]);
  useEffect(rereadIfDue, [rereadIfDue]);
  useRereadOnScreenReturn(rereadIfDue, reading.kind === DuplicateProductPairsReadingKind.READING);

  return {
    reading,
    lastReadPairs,
    hiddenIdentities,
    reread,
    hide: (pair) => {
      hidingMemory.hide(duplicateProductPairIdentityOf(pair));
      setHiddenIdentities(hidingMemory.recall());
    },
    restoreAll: () => {
      hidingMemory.restoreAll();
      setHiddenIdentities(hidingMemory.recall());
    },
  };
}

function isReadingDue(): boolean {
  return (
    remembered?.reading.kind !== DuplicateProductPairsReadingKind.READ ||
    Math.abs(Date.now() - remembered.readAt) > READ_AGAIN_AFTER_MILLISECONDS
  );
}
