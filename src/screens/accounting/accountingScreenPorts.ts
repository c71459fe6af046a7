import type { NamedPlatform } from '#screens/catalogue/platforms/platformNames.ts';
import type { ListingScreenDisconnection } from '#screens/catalogue/serverAnswers/listingScreenDisconnection.ts';
import type { ServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { SelvioAccountingScreenServer } from '#screens/server/accounting/accountingScreenServer.ts';
import { SelvioTaxCsvSettingServer } from '#screens/server/accounting/taxCsvSettingServer.ts';
import { connectServerPorts } from '#screens/server/connectServerPorts.ts';
import { SelvioSettingsScreenServer } from '#screens/server/settings/settingsScreenServer.ts';
import { isScreenServerDisconnection } from '#screens/session/screenHost/connectScreenServer.ts';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import { SYSTEM_CLOCK } from '#shared/systemClock.ts';
import { createAccountingScreenImportPort } from './settlementImport/settlementImportScreenPort.ts';
import type { TaxExportAreaPorts } from './taxExport/TaxExportArea.tsx';
import { createTaxExportFileSaving } from './taxExport/taxExportFileSaving.ts';
import { TaxExportRun } from './taxExport/taxExportRun.ts';

export type AccountingScreenPorts = TaxExportAreaPorts & {
  readonly serverPort: Pick<
    SelvioAccountingScreenServer,
    'exportForTaxSoftware' | 'readAccountingScreen' | 'readSalesTrend'
  >;
  readonly selectedPlatformsPort: {
    readonly readSelectedPlatformsInSettings: () => Promise<ServerAnswer<readonly NamedPlatform[]>>;
  };
  readonly clock: { readonly now: () => Date };
};

const STATUS_REREADING_MILLISECONDS = 2000;

export function createAccountingScreenPorts(
  host: ScreenHost,
): AccountingScreenPorts | ListingScreenDisconnection {
  const connection = connectServerPorts(
    host,
    '[accountingScreen] サーバの答えが宣言の形でなかった',
  );
  if (isScreenServerDisconnection(connection)) return connection;
  const settingsServerPort = new SelvioSettingsScreenServer(connection);
  return {
    serverPort: new SelvioAccountingScreenServer(connection),
    selectedPlatformsPort: settingsServerPort,
    bookSettingsPort: settingsServerPort,
    taxCsvSettingPort: new SelvioTaxCsvSettingServer(connection),
    taxExportRun: taxExportRunOf(host),
    fileSaving: createTaxExportFileSaving(),
    importPort: createAccountingScreenImportPort(host),
    statusRereading: {
      waitBeforeRereading: () =>
        new Promise((resolve) => {
          setTimeout(resolve, STATUS_REREADING_MILLISECONDS);
        }),
    },
    clock: SYSTEM_CLOCK,
  };
}

const runByHost = new WeakMap<ScreenHost, TaxExportRun>();

/** One run for each host: an export outlives the screen that started it. */
export function taxExportRunOf(host: ScreenHost): TaxExportRun {
  const run = runByHost.get(host) ?? new TaxExportRun();
  runByHost.set(host, run);
  return run;
}
