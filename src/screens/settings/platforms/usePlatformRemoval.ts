import { useState } from 'react';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { askConfirmation } from '#screens/kit/confirmDialog/confirmDialog.ts';
import { noticeOfSettingsAnswer } from '#screens/sellerSettings/settingsAnswerNotices.ts';
import type { SelvioSettingsScreenServer } from '#screens/server/settings/settingsScreenServer.ts';
import type { PlatformCard } from '#screens/session/platformLogin/platformCards.ts';
import { selectedPlatformRemovalConfirmationOf } from './platformLines.ts';

export type PlatformRemovalPort = Pick<SelvioSettingsScreenServer, 'removeSelectedPlatform'>;

/** Ends the use of one marketplace. Its accounts and defaults stay. */
export function usePlatformRemoval(
  serverPort: PlatformRemovalPort,
  { platformCode, platformName }: PlatformCard,
  /** Reads the settings again. */
  onChanged: () => unknown,
) {
  const [isRemoving, setIsRemoving] = useState(false);
  const [notice, setNotice] = useState<CustomerNotice | null>(null);

  const onRemove = async (): Promise<void> => {
    if (!(await askConfirmation(selectedPlatformRemovalConfirmationOf(platformName)))) return;
    setIsRemoving(true);
    const answer = await serverPort.removeSelectedPlatform(platformCode);
    setNotice(
      answer.kind === ServerAnswerKind.DONE
        ? null
        : noticeOfSettingsAnswer(answer, { platformName }),
    );
    // Also after a failure: perhaps only the answer got lost.
    await onChanged();
    setIsRemoving(false);
  };

  return { isRemoving, notice, onRemove };
}
