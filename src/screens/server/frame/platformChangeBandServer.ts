import { objectsOf } from '#shared/serverClient/serverBodyReading.ts';
import { ScreenServerPort } from '../screenServerPort.ts';

/** The marketplaces that seem to have changed something on their side. */
export class SelvioPlatformChangeBandServer extends ScreenServerPort {
  readonly readPlatformChangeSuspicions = () =>
    this.ask({
      operationId: 'read_platform_change_suspicions',
      get: 'api/platform-change-suspicions/',
      readDoneBody: (body, reading) =>
        objectsOf(reading, body, 'platform_change_suspicions').map((suspicion) => ({
          platformCode: reading.textOf(suspicion, 'platform_code'),
          platformName: reading.textOf(suspicion, 'platform_name'),
          failureCount: reading.integerOf(suspicion, 'failure_count'),
          latestFailedAt: reading.timeOf(suspicion, 'latest_failed_at'),
        })),
    });
}
