import { useCallback, useEffect, useState } from 'react';
import type { ListingAnswer } from '#screens/catalogue/trades/listingAnswers.ts';
import type { OpenedThread } from '#screens/catalogue/trades/messageLines.ts';
import type { PlatformMessagesScreenPorts } from '../platformMessagesScreenPorts.ts';
import {
  type FactsOfThreads,
  factsOfThreadReadingOf,
  factsOfThreadsAfterReading,
  nextLineToReadThreadOf,
  type ThreadFacts,
} from './threadFacts.ts';

/** Reads the threads of the lines in view that lack a photo, one after the other. */
export function useLazyThreadReadings(
  { messagesPort }: Pick<PlatformMessagesScreenPorts, 'messagesPort'>,
  lines: readonly (OpenedThread & { readonly listing: ListingAnswer })[],
  shownLineIdentities: ReadonlySet<string>,
  openedLineIdentity: string | null,
): {
  readonly factsOfThreads: FactsOfThreads;
  readonly recordThreadFacts: (lineIdentity: string, facts: ThreadFacts) => void;
} {
  const [factsOfThreads, setFactsOfThreads] = useState<FactsOfThreads>(new Map());
  const [isReading, setIsReading] = useState(false);
  const recordThreadFacts = useCallback(
    (lineIdentity: string, facts: ThreadFacts) =>
      setFactsOfThreads((known) => factsOfThreadsAfterReading(known, lineIdentity, facts)),
    [],
  );

  useEffect(() => {
    if (isReading) return;
    const line = nextLineToReadThreadOf(
      lines,
      shownLineIdentities,
      factsOfThreads,
      openedLineIdentity,
    );
    if (!line) return;
    setIsReading(true);
    const { lineIdentity, platformAccountId, threadTarget, platform } = line;
    void messagesPort
      .readTradeMessageThread(platformAccountId, threadTarget, platform.platformName)
      .then((reading) => {
        recordThreadFacts(lineIdentity, factsOfThreadReadingOf(reading));
        setIsReading(false);
      });
  }, [
    isReading,
    lines,
    shownLineIdentities,
    factsOfThreads,
    openedLineIdentity,
    messagesPort,
    recordThreadFacts,
  ]);

  return { factsOfThreads, recordThreadFacts };
}

/** The lines that the seller can see, and what each drawn line registers its element with. */
export function useShownLineIdentities(): {
  readonly shownLineIdentities: ReadonlySet<string>;
  readonly observeLine: ObserveLine;
} {
  const [shownLineIdentities, setShownLineIdentities] = useState<ReadonlySet<string>>(new Set());
  const [observer] = useState(
    () =>
      new IntersectionObserver((entries) =>
        setShownLineIdentities((shown) => shownLineIdentitiesAfter(shown, entries)),
      ),
  );
  useEffect(() => () => observer.disconnect(), [observer]);
  const observeLine = useCallback<ObserveLine>(
    (element) => {
      observer.observe(element);
      return () => {
        observer.unobserve(element);
        setShownLineIdentities((shown) =>
          shownLineIdentitiesAfter(shown, [{ target: element, isIntersecting: false }]),
        );
      };
    },
    [observer],
  );
  return { shownLineIdentities, observeLine };
}

/** The element carries its line identity. Gives what ends the watch. */
export type ObserveLine = (element: HTMLElement) => () => void;

function shownLineIdentitiesAfter(
  shown: ReadonlySet<string>,
  entries: readonly Pick<IntersectionObserverEntry, 'target' | 'isIntersecting'>[],
): ReadonlySet<string> {
  const changed = new Set(shown);
  let isChanged = false;
  for (const { target, isIntersecting } of entries) {
    const lineIdentity = target.getAttribute('data-line-identity') ?? '';
    if (changed.has(lineIdentity) === isIntersecting) continue;
    isChanged = true;
    if (isIntersecting) changed.add(lineIdentity);
    else changed.delete(lineIdentity);
  }
  // The same set for the same lines, so that nothing is drawn anew.
  return isChanged ? changed : shown;
}
