import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { noticeOfFailedAnswer } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { ImportStartPorts } from '#screens/server/imports/importStartPorts.ts';
import type { PlatformTraits } from '#screens/server/imports/linkVariationPlan.ts';
import type { RestockInput } from '#screens/server/imports/zeroStockQuestions.ts';
import {
  type LinkReading,
  LinkReadingKind,
  linkReadingOfProduct,
  listingsNeedingLinkReading,
  type ReadyLinks,
  restockInputsOf,
} from './linkReadiness.ts';
import { answerStateOf, type ReviewAnswer, SameItemAnswer } from './sameItemAnswers.ts';
import {
  type CounterpartListing,
  listingIdentityTextOf,
  listingMemberTextOf,
  type SameItemReviewPlan,
} from './sameItemReviewPlan.ts';

type LinkReadingPorts = {
  readonly serverPort: Pick<ImportStartPorts['serverPort'], 'readLinkTargetProduct'>;
};

export async function readLinkReading(
  { serverPort }: LinkReadingPorts,
  listing: Parameters<typeof linkReadingOfProduct>[0],
  productId: number,
  traits: readonly PlatformTraits[],
  restockInputs: ReadonlyMap<number, RestockInput> = new Map(),
): Promise<LinkReading> {
  const answer = await serverPort.readLinkTargetProduct(
    productId,
    ScreenOperation.IMPORT_CHOSEN_LISTINGS,
  );
  return answer.kind === ServerAnswerKind.DONE
    ? linkReadingOfProduct(listing, answer.doneBody, traits, restockInputs)
    : {
        kind: LinkReadingKind.BLOCKED,
        notice: noticeOfFailedAnswer(answer),
        offersOneByOne: false,
      };
}

/** A listing that can't be linked as it is loses its answers, and is asked about again. */
export async function resolveLinkReadings(
  ports: LinkReadingPorts,
  plan: SameItemReviewPlan,
  answers: readonly ReviewAnswer[],
  {
    readinessByListing,
    traits,
  }: { readonly readinessByListing: ReadyLinks; readonly traits: readonly PlatformTraits[] },
): Promise<{ readonly answers: readonly ReviewAnswer[]; readonly readinessByListing: ReadyLinks }> {
  const state = answerStateOf(plan, answers);
  const readings = await Promise.all(
    listingsNeedingLinkReading(state, readinessByListing).map(async ({ listing, productId }) => ({
      listing,
      reading: await readLinkReading(
        ports,
        listing,
        productId,
        traits,
        restockInputsOf(readinessByListing, productId),
      ),
    })),
  );
  const newReadiness = new Map(readinessByListing);
  const notReady: CounterpartListing[] = [];
  for (const { listing, reading } of readings) {
    if (reading.kind === LinkReadingKind.READY) {
      newReadiness.set(listingIdentityTextOf(listing), reading.readiness);
    } else notReady.push(listing);
  }
  const notReadyTexts = new Set(notReady.map(listingMemberTextOf));
  const keptAnswers = state.answers.filter(
    ({ answer, counterpartIdentityText, listing }) =>
      answer !== SameItemAnswer.SAME_ITEM ||
      !(
        notReadyTexts.has(listingMemberTextOf(listing)) ||
        notReadyTexts.has(counterpartIdentityText)
      ),
  );
  return {
    answers: answerStateOf(plan, keptAnswers).answers,
    readinessByListing: newReadiness,
  };
}
