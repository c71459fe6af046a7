import { expect, test } from 'vitest';
import { ServerReportResponseKind } from '#executor/jobs/listingReports/listingReportOutboxPolicy.ts';
import type { ListingTaskServer } from '#executor/jobs/listingTasks/listingTaskSending.ts';
import { JobKind } from '#executor/jobs/queue/jobKinds.ts';
import { SalesWriteOutcomeKind } from '#executor/jobs/saleIntake/saleIntakeConfirmationPolicy.ts';
import {
  listingReportServerTriggeringListingStatesReread,
  listingTaskServerTriggeringListingStatesReread,
  saleConfirmationReportsTriggeringListingStatesReread,
} from './listingStatesRereadWrappers.ts';
import {
  createScreenRereadTriggerSending,
  listingStatesRereadTriggerOf,
} from './screenRereadTriggers.ts';

function newScreens() {
  const heard: string[] = [];
  const screens = { areGone: false };
  const ports = {
    triggerSending: {
      sendScreenRereadTrigger: (kind: string) => {
        if (screens.areGone) throw new Error('gone');
        heard.push(kind);
      },
    },
    sendingLogs: { logScreenRereadTriggerNotSent: () => {} },
  };
  return { heard, ports, screens, trigger: listingStatesRereadTriggerOf(ports) };
}

const answered = (httpStatus: number, isSkippedByServer = false) =>
  ({ kind: ServerReportResponseKind.ANSWERED, httpStatus, isSkippedByServer }) as const;

test('the screens read again only what the server has changed', async () => {
  const { heard, trigger } = newScreens();
  const nothing = undefined as never; // the servers here look at nothing

  for (const answer of [{ isDelivered: false }, { isDelivered: true, isSkipped: true }] as const) {
    const server = { reportListingTaskOutcome: async () => answer };
    const wrapped = listingTaskServerTriggeringListingStatesReread(
      server as unknown as ListingTaskServer, // nothing is claimed
      trigger,
    );
    expect(await wrapped.reportListingTaskOutcome(nothing, nothing)).toBe(answer);
  }
  for (const response of [answered(409, true), answered(500), answered(422)]) {
    await listingReportServerTriggeringListingStatesReread(
      { sendListingSuccessReport: async () => response },
      trigger,
    ).sendListingSuccessReport(nothing);
  }
  expect(heard).toEqual([]);

  await listingReportServerTriggeringListingStatesReread(
    { sendListingSuccessReport: async () => answered(200) },
    trigger,
  ).sendListingSuccessReport(nothing);
  await saleConfirmationReportsTriggeringListingStatesReread(
    { sendConfirmationReport: async () => SalesWriteOutcomeKind.WRITTEN },
    trigger,
  ).sendConfirmationReport(nothing, nothing);
  expect(heard).toEqual(['LISTING_STATES', 'LISTING_STATES']);
});

test('a trigger that does not go out is told, so that the next confirmation brings it again', () => {
  const { heard, ports, screens } = newScreens();
  const { startServerRead } = createScreenRereadTriggerSending(ports);
  screens.areGone = true;
  expect(startServerRead(JobKind.NOTIFICATION_POLL)).toBe(false);
  screens.areGone = false;
  expect(startServerRead(JobKind.NOTIFICATION_POLL)).toBe(true);
  expect(heard).toEqual(['NOTIFICATIONS']);
});
