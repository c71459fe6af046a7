import { useState } from 'react';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { askConfirmation } from '#screens/kit/confirmDialog/confirmDialog.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import {
  nextStepOfRelinquishmentAnswer,
  type RelinquishedAccount,
  type RelinquishmentAnswer,
  RelinquishmentStepKind,
  relinquishmentButtonOf,
  relinquishmentConfirmationOf,
} from '../platforms/accountRelinquishment.ts';
import { OtherOperationLine } from './OtherOperationLine.tsx';

export type RelinquishmentPort = {
  /** Takes how many unsent greetings the seller has confirmed; null before the server has asked. */
  readonly relinquishPlatformAccount: (
    platformAccountId: number,
    confirmedUnsentGreetingCount: number | null,
  ) => Promise<RelinquishmentAnswer>;
};

type RelinquishmentInputs = {
  readonly serverPort: RelinquishmentPort;
  readonly target: {
    readonly platformAccountId: number;
    readonly relinquishedAccount: RelinquishedAccount;
  };
  /** Reads the settings again. */
  readonly onChanged: () => unknown;
};

export function AccountRelinquishmentAction({
  description,
  ...inputs
}: RelinquishmentInputs & { readonly description: string }) {
  const { isRelinquishing, notice, relinquish } = useAccountRelinquishment(inputs);
  const { label, isDisabled } = relinquishmentButtonOf(isRelinquishing);
  return (
    <OtherOperationLine
      label={label}
      description={description}
      isPressing={isDisabled}
      onPress={relinquish}
    >
      {notice && <ScreenNoticeLine notice={notice} />}
    </OtherOperationLine>
  );
}

function useAccountRelinquishment({
  serverPort,
  target: { platformAccountId, relinquishedAccount },
  onChanged,
}: RelinquishmentInputs) {
  const [isRelinquishing, setIsRelinquishing] = useState(false);
  const [notice, setNotice] = useState<CustomerNotice | null>(null);

  /** Goes on asking for as long as the number of greetings changes under the seller. */
  const send = async (confirmedCount: number | null): Promise<void> => {
    const answer = await serverPort.relinquishPlatformAccount(platformAccountId, confirmedCount);
    const step = nextStepOfRelinquishmentAnswer(answer, relinquishedAccount.platformName);
    switch (step.kind) {
      case RelinquishmentStepKind.RELINQUISHED:
        onChanged();
        return;
      case RelinquishmentStepKind.REFUSAL_NOTICED:
        setNotice(step.notice);
        // Perhaps only the answer got lost.
        onChanged();
        return;
      case RelinquishmentStepKind.CONFIRMATION_ASKED:
        if (await askConfirmation(relinquishmentConfirmationOf(relinquishedAccount, step))) {
          await send(step.unsentPurchaseGreetingCount);
        }
    }
  };
  const relinquish = async (): Promise<void> => {
    setIsRelinquishing(true);
    setNotice(null);
    await send(null);
    setIsRelinquishing(false);
  };

  return { isRelinquishing, notice, relinquish };
}
