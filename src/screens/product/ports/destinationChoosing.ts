import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { ListingScreenServerPort } from '#screens/server/product/listingScreenServer.ts';
import { listingDestinationsOf, removalAfterWithdrawalOf } from '../facts/listingDestinations.ts';

/** Products that are made from photos begin with the seller's marketplaces as their destinations. */
export const ARE_LISTING_DESTINATIONS_CHOSEN_AT_PRODUCT_CREATION = true;

export function listingDestinationCodesAtProductCreationOf(
  platformCodes: readonly string[],
  areChosen = ARE_LISTING_DESTINATIONS_CHOSEN_AT_PRODUCT_CREATION,
): readonly string[] {
  return areChosen ? platformCodes : [];
}

export async function chooseListingDestination(
  serverPort: Pick<ListingScreenServerPort, 'addSelectedPlatforms' | 'createListingSetting'>,
  destination: {
    readonly productId: number;
    readonly platformCode: string;
    /** The seller doesn't sell on this marketplace yet. */
    readonly addsSelectedPlatform: boolean;
  },
): Promise<ServerAnswer> {
  const { productId, platformCode, addsSelectedPlatform } = destination;
  if (addsSelectedPlatform) {
    const answer = (await serverPort.addSelectedPlatforms?.(
      [platformCode],
      ScreenOperation.ADD_SELECTED_PLATFORM_ON_LISTING_SCREEN,
    )) ?? { kind: ServerAnswerKind.NOT_REACHED };
    if (answer.kind !== ServerAnswerKind.DONE) return answer;
  }
  return serverPort.createListingSetting(productId, platformCode);
}

/**
 * A destination that was never listed doesn't stay chosen after its withdrawal. Null when there was
 * nothing to remove.
 */
export async function removeIfUntouchedAfterWithdrawal(
  serverPort: Pick<ListingScreenServerPort, 'readProduct' | 'removeListingSetting'>,
  productId: number,
  platform: { readonly platformCode: string; readonly platformName: string },
): Promise<ServerAnswer | null> {
  if (!serverPort.removeListingSetting) return null;
  const answer = await serverPort.readProduct(productId, ScreenOperation.OPEN_PRODUCT_SCREEN);
  if (answer.kind !== ServerAnswerKind.DONE) return null;
  const [destination] = listingDestinationsOf({
    product: answer.doneBody,
    platforms: [platform],
    platformCodesWithAccountQuestion: [],
    platformCodesChosenOnScreen: [],
    abilities: {
      canAddSelectedPlatforms: true,
      canRemoveFromDestinations: true,
      canWithdraw: true,
    },
  });
  const removal = destination ? removalAfterWithdrawalOf(destination) : null;
  return removal && serverPort.removeListingSetting(removal.listingSettingId);
}
