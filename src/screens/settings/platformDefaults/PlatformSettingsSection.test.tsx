import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { LoginStatus } from '#executor/jobs/shared/loginStatePolicy.ts';
import { draw } from '#renderer/testing/draw.tsx';
import { LoginReportedAccountQuestions } from '#screens/catalogue/platformLogins/loginReportedAccountQuestions.ts';
import { PlatformLoginOpeningKind } from '#screens/catalogue/platformLogins/platformLoginOutcomes.ts';
import { PlatformAccountState } from '#screens/catalogue/product/listingStateEnums.ts';
import { SettingsScreenPage } from '../SettingsScreenPage.tsx';
import { sampleSelectedPlatform, sampleSellerSettings } from '../sampleSellerSettings.ts';
import { doneWith, sampleSettingsPorts } from '../sampleSettingsScreen.ts';

test('while Selvio still checks a login, the seller can log in', async () => {
  await page.viewport(1280, 800);
  const settings = sampleSellerSettings({
    selectedPlatforms: [sampleSelectedPlatform('RAKUMA', 'ラクマ', 1)],
    platformAccounts: [
      {
        platformAccountId: 1,
        platformCode: 'RAKUMA',
        displayName: '本店',
        externalAccountId: 'a1',
        accountState: PlatformAccountState.IN_USE,
      },
    ],
  });
  const loggedInAccountPort = new LoginReportedAccountQuestions();
  loggedInAccountPort.rememberLoginReport({
    platformCode: 'RAKUMA',
    loginStatus: LoginStatus.UNDETERMINED,
  });
  const openPlatformLogin = vi.fn(async () => ({ kind: PlatformLoginOpeningKind.OPENED }) as const);
  draw(
    <SettingsScreenPage
      ports={{
        ...sampleSettingsPorts(async () => doneWith(settings)),
        loggedInAccountPort,
        platformLoginPort: { openPlatformLogin },
      }}
    />,
  );
  await page.getByRole('link', { name: /^ラクマ/ }).click();
  await page.getByRole('button', { name: 'ログイン', exact: true }).click();
  expect(openPlatformLogin).toHaveBeenCalledExactlyOnceWith('RAKUMA');
});
