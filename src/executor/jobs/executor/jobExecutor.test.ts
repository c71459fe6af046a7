import { expect, test } from 'vitest';
import { NO_INTERVAL_SHORTENING } from '../intervalJobs/intervalShortening.ts';
import { JobExecutor } from './jobExecutor.ts';
import { JobExecutorStartOutcome, OperatingDeviceSwitchAnswerKind } from './jobExecutorOutcomes.ts';
import type { JobExecutorPorts } from './jobExecutorPorts.ts';

/** Each is wrapped by the constructor, and none is asked before the start. */
const SERVERS_NOT_ASKED = Object.fromEntries(
  `bulkOperationProgressServer bundleAcceptTaskServer categoryInferenceServer commentTaskServer
  confirmationServer importRequestServer listingAwaitingItemIdServer listingTaskServer
  purchaseGreetingTaskServer reconcileServer saleIntakeClaim salesListReadingServer taskServer`
    .split(/\s+/)
    .map((name) => [name, {}]),
);

test('an answer that nobody understands leaves the executor asking', async () => {
  const { OTHER_DEVICE_OPERATING } = OperatingDeviceSwitchAnswerKind;
  const answers = [() => Promise.reject(new Error('odd')), async () => OTHER_DEVICE_OPERATING];
  const failures: unknown[] = [];
  const askedAgain = Promise.withResolvers<void>();
  const ports: Partial<JobExecutorPorts> = {
    ...SERVERS_NOT_ASKED,
    appMetricsSending: {
      countAppMetric: () => {},
    } as unknown as JobExecutorPorts['appMetricsSending'], // counts only
    delayTimer: {
      runAfter: (_milliseconds, step) => {
        setTimeout(step);
        return () => {};
      },
    },
    jobFailures: { reportUnexpectedJobFailure: (failure) => failures.push(failure) },
    operatingDeviceTakeover: {
      keepThatAnotherOperates: async () => askedAgain.resolve(),
    } as unknown as JobExecutorPorts['operatingDeviceTakeover'], // a class with private parts
    platformAdapters: new Map(),
    platformSendingHolds: { holdWhile: () => {}, isSendingHeld: () => false, onHoldEnd: () => {} },
    platformOperatingDeviceServer: {
      switchPlatformOperatingDevice: () => answers.shift()?.() ?? new Promise(() => {}),
    },
    updateRequirement: { onUpdateRequired: () => () => {} },
  };
  const executor = new JobExecutor(ports as JobExecutorPorts, {
    deviceId: 'PC 1',
    deviceName: 'PC 1',
    intervalShortening: NO_INTERVAL_SHORTENING,
    selectedPlatformCodes: [],
    inboxListDeclarations: [],
    categoryInferenceLoginDeclarations: [],
    declaredSalesLists: [],
    loginDeclarations: [],
  });
  expect(await executor.start()).toBe(JobExecutorStartOutcome.NOT_DELIVERED);
  await askedAgain.promise;
  expect(failures).toHaveLength(1);
});
