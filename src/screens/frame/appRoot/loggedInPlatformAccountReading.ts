import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { PlatformAccountState } from '#screens/catalogue/product/listingStateEnums.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { SelvioListingScreenServer } from '#screens/server/product/listingScreenServer.ts';

/** Whether the seller sells with an account of the marketplace. No while the server doesn't say so. */
export function loggedInPlatformAccountReadingOf(
  connectServer: () => Promise<Pick<SelvioListingScreenServer, 'readPlatformAccounts'> | null>,
): { readonly hasLoggedInPlatformAccount: (platformCode: string) => Promise<boolean> } {
  return {
    hasLoggedInPlatformAccount: async (platformCode) => {
      try {
        const server = await connectServer();
        const answer = await server?.readPlatformAccounts(ScreenOperation.OPEN_SETTINGS);
        return (
          answer?.kind === ServerAnswerKind.DONE &&
          answer.doneBody.some(
            (account) =>
              account.platformCode === platformCode &&
              account.accountState === PlatformAccountState.IN_USE,
          )
        );
      } catch {
        return false;
      }
    },
  };
}
