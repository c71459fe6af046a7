import { ListingFieldChoiceState } from '#screens/catalogue/listingFieldChoices/listingFieldChoices.ts';
import type { ServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { SellerSettings } from '#screens/catalogue/settings/sellerSettings.ts';
import { createScriptedScreenPort } from '#screens/kit/samples/scriptedScreenPort.ts';
import type { SettingsScreenPorts } from './settingsScreenPorts.ts';

export const SAMPLE_NOW = new Date('2026-03-07T12:00:00Z');

/** For samples and tests. What the script leaves out is not reached. */
export function sampleSettingsPorts(
  readSellerSettings: () => Promise<ServerAnswer<SellerSettings>>,
  serverScript: Partial<SettingsScreenPorts['serverPort']> = {},
): SettingsScreenPorts {
  return {
    serverPort: createScriptedScreenPort<SettingsScreenPorts['serverPort']>({
      readSellerSettings,
      ...serverScript,
    }),
    thisDevice: { deviceId: 'this-pc', deviceName: '自宅の PC' },
    deviceSettingsPort: null,
    clock: { now: () => SAMPLE_NOW },
    installedAppVersion: '1.0.0',
    listingFieldChoicesPort: {
      readListingFieldChoices: async () => doneWith([SHIPPING_METHODS]),
    },
  };
}

export function doneWith<DoneBody>(doneBody: DoneBody) {
  return { kind: ServerAnswerKind.DONE, doneBody } as const;
}

const SHIPPING_METHODS = {
  fieldName: 'ship_method',
  dependsOnFieldName: null,
  choiceState: ListingFieldChoiceState.CHOOSABLE,
  choices: [
    {
      name: '匿名配送',
      listingFieldValue: 'anonymous',
      groupName: null,
      shippingPayers: ['SELLER'],
    },
    { name: '着払い便', listingFieldValue: 'collect', groupName: null, shippingPayers: ['BUYER'] },
  ],
  platformAppOnlyChoices: [],
};
