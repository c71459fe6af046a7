import { useEffect, useRef, useState } from 'react';
import {
  type ListingAnswer,
  type ListingAnswersOfReading,
  listingAnswersOfReadingChangedBy,
  listingAnswersWithBatchAnswerOf,
  NO_LISTING_ANSWERS,
  type ThreadPhotoRequest,
  threadPhotoBatchesOf,
  threadPhotoRequestsOf,
} from '#screens/catalogue/trades/listingAnswers.ts';
import type { OpenedThread } from '#screens/catalogue/trades/messageLines.ts';
import type { PlatformMessagesScreenPorts } from '../platformMessagesScreenPorts.ts';

/** Which product and sale the listing of each thread belongs to. Each is asked once in a generation. */
export function useListingAnswers(
  { listingPageProductsPort }: Pick<PlatformMessagesScreenPorts, 'listingPageProductsPort'>,
  inboxesGeneration: number,
  threads: readonly OpenedThread[],
): ReadonlyMap<string, ListingAnswer> {
  const asked = useRef({ generation: inboxesGeneration, lineIdentities: new Set<string>() });
  const [answersOfReading, setAnswersOfReading] = useState<ListingAnswersOfReading>({
    readingGeneration: inboxesGeneration,
    answers: NO_LISTING_ANSWERS,
  });

  useEffect(() => {
    if (!listingPageProductsPort) return;
    if (asked.current.generation !== inboxesGeneration) {
      asked.current = { generation: inboxesGeneration, lineIdentities: new Set() };
    }
    const { lineIdentities } = asked.current;
    const requests = threadPhotoRequestsOf(threads, lineIdentities);
    for (const { lineIdentity } of requests) lineIdentities.add(lineIdentity);
    for (const batch of threadPhotoBatchesOf(requests)) {
      void readListingProducts(listingPageProductsPort, batch).then((listingProducts) =>
        setAnswersOfReading((current) =>
          listingAnswersOfReadingChangedBy(current, inboxesGeneration, (answers) =>
            listingAnswersWithBatchAnswerOf(answers, batch, listingProducts),
          ),
        ),
      );
    }
  }, [listingPageProductsPort, inboxesGeneration, threads]);

  return answersOfReading.readingGeneration === inboxesGeneration
    ? answersOfReading.answers
    : NO_LISTING_ANSWERS;
}

async function readListingProducts(
  port: NonNullable<PlatformMessagesScreenPorts['listingPageProductsPort']>,
  batch: readonly ThreadPhotoRequest[],
) {
  try {
    const reading = await port.readProductsOfListingPages(
      batch.map(({ requestedListing }) => requestedListing),
    );
    return reading.isRead ? reading.listingProducts : null;
  } catch (failure) {
    console.error(
      '[platformMessagesScreen] 行の出品を引く口が投げた（写真は写真なし・価格は出さない）',
      failure,
    );
    return null;
  }
}
