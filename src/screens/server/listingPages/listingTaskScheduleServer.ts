import { readNothing } from '#shared/serverClient/serverBodyReading.ts';
import type { ListingTaskScheduleServerPort } from '../product/listingPageServerPorts.ts';
import { ScreenServerPort, serverTimeTextOf } from '../screenServerPort.ts';

/** What the seller does with a scheduled listing. */
export class SelvioListingTaskScheduleServer
  extends ScreenServerPort
  implements ListingTaskScheduleServerPort
{
  readonly cancelListingTask = (listingTaskId: number) =>
    this.ask({
      operationId: 'cancel_listing_task',
      post: `api/listing-tasks/${listingTaskId}/cancel/`,
      readDoneBody: readNothing,
    });

  readonly rescheduleListingTask = (listingTaskId: number, scheduledAt: Date) =>
    this.ask({
      operationId: 'reschedule_listing_task',
      post: `api/listing-tasks/${listingTaskId}/reschedule/`,
      body: { scheduled_at: serverTimeTextOf(scheduledAt) },
      readDoneBody: readNothing,
    });
}
