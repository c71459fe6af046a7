import { useCallback, useEffect, useRef, useState } from 'react';
import {
  type DuplicateProductPair,
  duplicateProductPairIdentityOf,
} from '#screens/catalogue/productList/duplicateProductPair.ts';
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

/** Looking through the whole catalogue takes long, so it is done once for as long as the window lives. */
let rememberedReading: FinishedPairsReading | null = null;

export function useDuplicateProductPairs({
  readingPort,
  hidingMemory,
}: Pick<DuplicateProductPairsPorts, 'readingPort' | 'hidingMemory'>): DuplicateProductPairs {
  const [reading, setReading] = useState<DuplicateProductPairsReading>(
    rememberedReading ?? { kind: DuplicateProductPairsReadingKind.READING },
  );
  const [lastReadPairs, setLastReadPairs] = useState(pairsOf(rememberedReading));
  const [hiddenIdentities, setHiddenIdentities] = useState(hidingMemory.recall);
  const latestRound = useRef(0);

  const reread = useCallback(async () => {
    latestRound.current += 1;
    const round = latestRound.current;
    setReading({ kind: DuplicateProductPairsReadingKind.READING });
    const result = await readEveryDuplicateProductPair(readingPort);
    if (round !== latestRound.current) return;
    rememberedReading = result;
    setReading(result);
    if (result.kind === DuplicateProductPairsReadingKind.READ) setLastReadPairs(result.pairs);
  }, [readingPort]);
  useEffect(() => {
    if (rememberedReading === null) void reread();
  }, [reread]);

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

function pairsOf(reading: FinishedPairsReading | null): readonly DuplicateProductPair[] {
  return reading?.kind === DuplicateProductPairsReadingKind.READ ? reading.pairs : [];
}
