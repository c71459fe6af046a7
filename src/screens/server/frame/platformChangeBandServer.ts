import * as z from 'zod/mini';
import { listOf, record } from '#shared/serverClient/serverRecords.ts';
import { bodyAs, ScreenServerPort } from '../screenServerPort.ts';

const namedPlatforms = listOf(record({ platformCode: z.string(), platformName: z.string() }));

/** What keeps marketplaces from answering as usual. */
export class SelvioPlatformChangeBandServer extends ScreenServerPort {
  readonly readPlatformChangeSuspicions = () =>
    this.ask({
      operationId: 'read_platform_change_suspicions',
      get: 'api/platform-change-suspicions/',
      readDoneBody: bodyAs(
        record({
          /** Marketplaces that seem to have changed something on their side. */
          platformChangeSuspicions: namedPlatforms,
          /** For a maintenance, for example. */
          closedPlatforms: z.optional(namedPlatforms),
        }),
      ),
    });
}
