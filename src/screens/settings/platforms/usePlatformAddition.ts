import { useState } from 'react';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { noticeOfSettingsAnswer } from '#screens/sellerSettings/settingsAnswerNotices.ts';
import type { SelvioSettingsScreenServer } from '#screens/server/settings/settingsScreenServer.ts';
import type { PlatformLine } from './platformLines.ts';

export type PlatformAdditionPort = Pick<SelvioSettingsScreenServer, 'addSelectedPlatforms'>;

/** Adds one marketplace to those that the seller uses. */
export function usePlatformAddition(
  serverPort: PlatformAdditionPort,
  { platformCode, platformName }: PlatformLine,
  /** Reads the settings again. */
  onChanged: () => unknown,
) {
  const [isAdding, setIsAdding] = useState(false);
  const [notice, setNotice] = useState<CustomerNotice | null>(null);

  const addPlatform = async (): Promise<void> => {
    setIsAdding(true);
    const answer = await serverPort.addSelectedPlatforms(
      [platformCode],
      ScreenOperation.ADD_SELECTED_PLATFORM_IN_SETTINGS,
    );
    setNotice(
      answer.kind === ServerAnswerKind.DONE
        ? null
        : noticeOfSettingsAnswer(answer, { platformName }),
    );
    // Also after a failure: perhaps only the answer got lost.
    await onChanged();
    setIsAdding(false);
  };

  return { isAdding, notice, addPlatform };
}
