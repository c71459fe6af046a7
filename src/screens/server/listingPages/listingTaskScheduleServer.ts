import { readNothing } from '#shared/serverClient/serverBodyReading.ts';
import { type PortOf, ScreenServerPort, serverTimeTextOf } from '../screenServerPort.ts';

/** What the seller does with a scheduled listing. */
export class SelvioListingTaskScheduleServer extends ScreenServerPort {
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

export type ListingTaskScheduleServerPort = PortOf<SelvioListingTaskScheduleServer>;
