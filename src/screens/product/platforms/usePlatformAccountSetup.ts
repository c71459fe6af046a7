import { useCallback, useState, useSyncExternalStore } from 'react';
import { isRefusedForChangedQuestion } from '#screens/catalogue/attentions/accountQuestions.ts';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { NO_LOGIN_REPORTED_ACCOUNT_QUESTIONS } from '#screens/catalogue/platformLogins/loginReportedAccountQuestions.ts';
import {
  listPlatformSetupOffers,
  PlatformSetupOffer,
} from '#screens/catalogue/platformLogins/platformAccountSetup.ts';
import type { ReloginRequest } from '#screens/catalogue/platformLogins/reportedPlatformLogins.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { outcomeOfAnswer } from '#screens/server/product/requestedConfirmationSending.ts';
import { useListingOperation } from '../fields/useListingOperation.ts';
import type { ListingScreenPorts } from '../ports/listingScreenPorts.ts';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';

type LoggedInAccountPort = ListingScreenPorts['loggedInAccountPort'];

/** Settles with which account the seller sells on a marketplace, when the login check asked. */
export function useSetupActions({
  ports: { serverPort, loggedInAccountPort },
  platformCode,
  displayName,
  setNotice,
  ...record
}: Pick<
  ProductSectionProps<'serverPort' | 'loggedInAccountPort'>,
  'ports' | 'readingNumber' | 'account'
> & {
  readonly platformCode: string;
  readonly displayName: string;
  readonly setNotice: (notice: CustomerNotice | null) => void;
}) {
  const askedAccountQuestion = useLoggedInAccountReport(loggedInAccountPort, (port) =>
    port.readAccountQuestion(platformCode),
  );
  const [addedExternalAccountId, setAddedExternalAccountId] = useState<string | null>(null);
  const { isBusy, run } = useListingOperation({ ...record, setNotice });

  return {
    askedAccountQuestion,
    setupOffers: listPlatformSetupOffers({
      canAddPlatformAccount: true,
      askedAccountQuestion,
      addedExternalAccountId,
    }),
    isSettingUp: isBusy,
    runSetup: async (offer: PlatformSetupOffer) => {
      if (!askedAccountQuestion) return;
      const added = await run(async () => {
        const answer = await serverPort.addPlatformAccount(
          platformCode,
          askedAccountQuestion,
          SCREEN_OPERATION_OF_OFFER[offer],
        );
        // The question is answered, or will be asked anew: no other place should offer the account.
        if (answer.kind === ServerAnswerKind.DONE || isRefusedForChangedQuestion(answer)) {
          loggedInAccountPort?.closeAccountQuestion(platformCode, askedAccountQuestion);
        }
        return outcomeOfAnswer(answer, { platformName: displayName });
      });
      if (added) setAddedExternalAccountId(askedAccountQuestion.askedAccount.externalAccountId);
    },
  };
}

/** Null unless another account than the seller's is logged in. */
export function useReloginRequest(
  loggedInAccountPort: LoggedInAccountPort,
  platformCode: string,
): ReloginRequest | null {
  return useLoggedInAccountReport(loggedInAccountPort, (port) =>
    port.readReloginRequest(platformCode),
  );
}

const SCREEN_OPERATION_OF_OFFER: Readonly<Record<PlatformSetupOffer, ScreenOperation>> = {
  [PlatformSetupOffer.ADD_PLATFORM_ACCOUNT]: ScreenOperation.ADD_PLATFORM_ACCOUNT,
  [PlatformSetupOffer.TAKE_OVER_PLATFORM_ACCOUNT]: ScreenOperation.TAKE_OVER_PLATFORM_ACCOUNT,
};

function useLoggedInAccountReport<Report>(
  givenPort: LoggedInAccountPort,
  read: (port: NonNullable<LoggedInAccountPort>) => Report,
): Report {
  const port = givenPort ?? NO_LOGIN_REPORTED_ACCOUNT_QUESTIONS;
  const listen = useCallback(
    (tell: () => void) => port.listenForAccountQuestionChange(tell),
    [port],
  );
  return useSyncExternalStore(listen, () => read(port));
}
