import * as z from 'zod/mini';
import { listOf, record } from '#shared/serverClient/serverRecords.ts';
import { fieldAs, ScreenServerPort } from '../screenServerPort.ts';

/** The marketplaces that seem to have changed something on their side. */
export class SelvioPlatformChangeBandServer extends ScreenServerPort {
  readonly readPlatformChangeSuspicions = () =>
    this.ask({
      operationId: 'read_platform_change_suspicions',
      get: 'api/platform-change-suspicions/',
      readDoneBody: fieldAs(
        'platform_change_suspicions',
        listOf(record({ platformCode: z.string(), platformName: z.string() })),
      ),
    });
}
