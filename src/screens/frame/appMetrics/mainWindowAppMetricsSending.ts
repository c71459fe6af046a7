import { AppMetricsSending } from '#executor/jobs/appMetrics/appMetricsSending.ts';
import { SelvioAppMetricsServer } from '#executor/server/device/appMetricsServer.ts';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import { createSellerDeviceStorage } from '#screens/session/selvioLogin/sellerStorage.ts';
import { SYSTEM_CLOCK } from '#shared/systemClock.ts';

export const MAIN_WINDOW_APP_METRICS_OUTBOX_STORAGE_NAME = 'mainWindowAppMetricsOutbox.v1';

/** The executor window sends its own metrics. Null while nobody knows where the server is. */
export function createMainWindowAppMetricsSending({
  createServerClient,
}: Pick<ScreenHost, 'createServerClient'>): AppMetricsSending | null {
  const creation = createServerClient();
  if (!creation.isCreated) {
    console.warn(
      `[メインの窓の計測] サーバの接続先が決まらないので送らない（${creation.errorNumber}）`,
    );
    return null;
  }
  return new AppMetricsSending({
    appMetricsServer: new SelvioAppMetricsServer(creation),
    clock: SYSTEM_CLOCK,
    deviceStorage: createSellerDeviceStorage(),
    jobFailures: {
      reportUnexpectedJobFailure: (failure) =>
        console.warn('[メインの窓の計測] 思いがけない失敗', failure),
    },
    outboxStorageName: MAIN_WINDOW_APP_METRICS_OUTBOX_STORAGE_NAME,
  });
}
