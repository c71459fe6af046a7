import { setImmediate as pendingSteps } from 'node:timers/promises';
import { expect, test } from 'vitest';
import {
  type DeviceContactAnswer,
  DeviceContactAnswerKind,
  OperatingDeviceSignalSending,
} from './operatingDeviceSignalSending.ts';

function openSending() {
  const repetitions = new Set<() => void>();
  const contacts: PromiseWithResolvers<DeviceContactAnswer>[] = [];
  const told: unknown[] = [];
  const sending = new OperatingDeviceSignalSending(
    {
      operatingDeviceSignalServer: {
        registerDeviceContact: () => {
          const contact = Promise.withResolvers<DeviceContactAnswer>();
          contacts.push(contact);
          return contact.promise;
        },
      },
      signalTimer: {
        repeatEvery: (_milliseconds, run) => {
          repetitions.add(run);
          return () => void repetitions.delete(run);
        },
      },
      jobFailures: { reportUnexpectedJobFailure: (failure) => told.push(failure) },
      operatingDeviceTakeovers: { reportOperatingDeviceTakenOver: (name) => told.push(name) },
    },
    'this PC',
  );
  const tick = () => {
    for (const run of repetitions) run();
  };
  return { contacts, repetitions, sending, tick, told };
}

test('a slow answer holds the next signal back, and a failure stops nothing', async () => {
  const { contacts, repetitions, sending, tick, told } = openSending();
  sending.startSending();
  sending.startSending();
  expect(contacts).toHaveLength(0);
  tick();
  tick();
  expect(contacts).toHaveLength(1);

  contacts[0]?.reject('broken');
  await pendingSteps();
  expect(told).toEqual(['broken']);
  tick();
  expect(contacts).toHaveLength(2);
  expect(repetitions.size).toBe(1);
});

test('when another PC has taken over, the signal ends', async () => {
  const { contacts, repetitions, sending, tick, told } = openSending();
  sending.startSending();
  tick();
  contacts[0]?.resolve({
    kind: DeviceContactAnswerKind.NOT_OPERATING_DEVICE,
    operatingDeviceName: null,
  });
  await pendingSteps();
  expect(told).toEqual([null]);
  expect(repetitions.size).toBe(0);
});
