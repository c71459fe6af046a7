import { useEffect, useState, useSyncExternalStore } from 'react';
import type { ServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { figuresInPeriod, PeriodFiguresReading, type PeriodQuery } from './periodFigures.ts';

/** Reads at first, and whenever it is given another query. */
export function usePeriodFigures<Query extends PeriodQuery, Body>(
  query: Query,
  read: (query: Query) => Promise<ServerAnswer<Body>>,
) {
  const [{ ask, reading }] = useState(() => new PeriodFiguresReading(query, read));
  useEffect(() => void ask(query), [ask, query]);
  const { record } = useSyncExternalStore(reading.listenForChange, reading.latest);
  return {
    ...figuresInPeriod(record, query),
    /** The figures read last, whatever their period. */
    latestFigures: record?.figures ?? null,
    reread: reading.reread,
  };
}
