import { ListingScreenErrorNumber } from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type {
  ListingScreenServerPort,
  SelectedPlatform,
} from '#screens/server/product/listingScreenServer.ts';
import { listingPlatformCodeOf } from '../facts/listingPlatformCode.ts';
import { listingDestinationCodesAtProductCreationOf } from '../ports/destinationChoosing.ts';

export type DestinationChoosingPort = Pick<
  ListingScreenServerPort,
  'readSelectedPlatforms' | 'createListingSetting'
>;

/** Refused: the destination is there already. Absent: the product itself is gone. */
const SETTLED_ANSWER_KINDS = [
  ServerAnswerKind.DONE,
  ServerAnswerKind.REFUSED,
  ServerAnswerKind.ABSENT,
];

/** Gives the products that lack one of their destinations afterwards. */
export async function chooseDestinationsOfCreatedProducts(
  serverPort: DestinationChoosingPort,
  productIds: readonly number[],
): Promise<readonly number[]> {
  const { readSelectedPlatforms } = serverPort;
  if (!readSelectedPlatforms || productIds.length === 0) return [];
  const answer = await readSelectedPlatforms();
  if (answer.kind !== ServerAnswerKind.DONE) return productIds;
  const platformCodes = creationDestinationCodesOf(answer.doneBody);
  const incompleteIds: number[] = [];
  for (const productId of productIds) {
    let areAllChosen = true;
    for (const platformCode of platformCodes) {
      const { kind } = await serverPort.createListingSetting(productId, platformCode);
      areAllChosen &&= SETTLED_ANSWER_KINDS.includes(kind);
    }
    if (!areAllChosen) incompleteIds.push(productId);
  }
  return incompleteIds;
}

export function creationDestinationCodesOf(
  selectedPlatforms: readonly SelectedPlatform[],
): readonly string[] {
  const launchedCodes = selectedPlatforms
    .filter(({ isLaunched }) => isLaunched)
    .map(({ platformCode }) => platformCode);
  return listingDestinationCodesAtProductCreationOf(launchedCodes).filter(
    (platformCode) => listingPlatformCodeOf(platformCode) !== null,
  );
}

export function noticeOfUnchosenDestinations(productCount: number): CustomerNotice | null {
  return productCount === 0
    ? null
    : {
        text: `出品先を選べなかった商品が ${productCount} 件あります。商品の画面で出品先を選んでください。`,
        errorNumber: ListingScreenErrorNumber.CREATED_PRODUCT_DESTINATIONS_NOT_CHOSEN.number,
      };
}
