import type { CandidatesPort } from '#screens/catalogue/listingFieldChoices/categoryFit.ts';
import type { ListingScreenDisconnection } from '#screens/catalogue/serverAnswers/listingScreenDisconnection.ts';
import type { SellerSettingsReadingPort } from '#screens/sellerSettings/useSellerSettingsRecord.ts';
import { connectServerPorts } from '#screens/server/connectServerPorts.ts';
import { SelvioCategoryAttributeMasterServer } from '#screens/server/listingFields/categoryAttributeServers.ts';
import {
  type ListingFieldChoicesPort,
  SelvioListingFieldCandidatesServer,
  SelvioListingFieldChoicesServer,
} from '#screens/server/listingFields/listingFieldChoicesServer.ts';
import { SelvioListingFieldOptionsServer } from '#screens/server/listingFields/listingFieldOptionsServer.ts';
import { SelvioContentTemplateServer } from '#screens/server/product/contentTemplateServer.ts';
import {
  type ProductListReadingPort,
  SelvioProductListServer,
} from '#screens/server/productList/productListServer.ts';
import { SelvioSettingsScreenServer } from '#screens/server/settings/settingsScreenServer.ts';
import {
  isScreenServerDisconnection,
  type ScreenServerConnection,
} from '#screens/session/screenHost/connectScreenServer.ts';
import { withOperatingDeviceSwitchFollowUp } from '#screens/session/screenHost/operatingDeviceSwitchFollowUp.ts';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import { SYSTEM_CLOCK } from '#shared/systemClock.ts';
import type { CategoryAttributeMasterPort } from './categoryAttributes/categoryAttributeCatalogPolicy.ts';
import type { ContentTemplateSectionPort } from './contentTemplates/ContentTemplateSection.tsx';
import type { ShippingMethodOptionsPort } from './platformDefaults/useShippingMethodOptionsAnswer.ts';
import type { InitialPriceApplicationPort } from './prices/InitialPriceApplicationWindow.tsx';

/** All that the settings screen reaches. What is optional leaves its part of the screen out. */
export type SettingsScreenPorts = Pick<ScreenServerConnection, 'thisDevice'> &
  Pick<
    ScreenHost,
    'deviceSettingsPort' | 'platformLoginPort' | 'platformLogoutPort' | 'installedAppVersion'
  > & {
    readonly serverPort: SellerSettingsReadingPort &
      Omit<SelvioSettingsScreenServer, keyof SellerSettingsReadingPort>;
    readonly clock: { readonly now: () => Date };
    readonly loggedInAccountPort?: ScreenHost['loginReportedAccountQuestions'];
    readonly categoryAttributeMasterPort?: CategoryAttributeMasterPort;
    readonly contentTemplateServerPort?: ContentTemplateSectionPort;
    readonly listingFieldOptionsPort?: ShippingMethodOptionsPort;
    readonly listingFieldChoicesPort?: ListingFieldChoicesPort;
    readonly listingFieldCandidatesPort?: CandidatesPort;
    readonly initialPriceApplicationPort?: InitialPriceApplicationPort;
    readonly productListPort?: ProductListReadingPort;
  };

export function createSettingsScreenPorts(
  host: ScreenHost,
): SettingsScreenPorts | ListingScreenDisconnection {
  const connection = connectServerPorts(host, '[settingsScreen] サーバの答えが宣言の形でなかった');
  if (isScreenServerDisconnection(connection)) return connection;
  const productListPort = new SelvioProductListServer(connection);
  return {
    serverPort: withOperatingDeviceSwitchFollowUp(
      new SelvioSettingsScreenServer(connection),
      host.executorRequestSending,
    ),
    thisDevice: connection.thisDevice,
    deviceSettingsPort: host.deviceSettingsPort,
    clock: SYSTEM_CLOCK,
    categoryAttributeMasterPort: new SelvioCategoryAttributeMasterServer(connection.serverClient),
    platformLoginPort: host.platformLoginPort,
    platformLogoutPort: host.platformLogoutPort,
    loggedInAccountPort: host.loginReportedAccountQuestions,
    installedAppVersion: host.installedAppVersion,
    contentTemplateServerPort: new SelvioContentTemplateServer(connection),
    listingFieldOptionsPort: new SelvioListingFieldOptionsServer(connection),
    listingFieldChoicesPort: new SelvioListingFieldChoicesServer(connection),
    listingFieldCandidatesPort: new SelvioListingFieldCandidatesServer(connection),
    initialPriceApplicationPort: productListPort,
    productListPort,
  };
}
