import * as z from 'zod/mini';
import {
  type DeviceContactAnswer,
  DeviceContactAnswerKind,
  type OperatingDeviceSignalServer,
} from '#executor/jobs/executor/operatingDeviceSignalSending.ts';
import type { SelvioServerClient } from '#shared/serverClient/selvioServerClient.ts';
import { readServerAnswer, ServerAnswerKind } from '#shared/serverClient/serverAnswer.ts';
import { ServerBodyReading } from '#shared/serverClient/serverBodyReading.ts';
import { record } from '#shared/serverClient/serverRecords.ts';
import { checkNotDelivered, type ExecutorServerPortParts } from '../executorServerPort.ts';

const OPERATION_ID = 'register_device_contact';

export class SelvioOperatingDeviceSignalServer implements OperatingDeviceSignalServer {
  readonly #serverClient: Pick<SelvioServerClient, 'send'>;

  constructor({ serverClient }: ExecutorServerPortParts) {
    this.#serverClient = serverClient;
  }

  async registerDeviceContact(deviceId: string): Promise<DeviceContactAnswer> {
    const path = 'api/platform-operating-devices/register-contact/';
    const exchange = await this.#serverClient.send('POST', path, { device_id: deviceId });
    const answer = readServerAnswer(exchange);
    if (answer.kind === ServerAnswerKind.DONE) return { kind: DeviceContactAnswerKind.REGISTERED };
    if (exchange.isReached && answer.kind === ServerAnswerKind.REFUSED) {
      const reading = new ServerBodyReading(OPERATION_ID, exchange.httpStatus);
      const operatingDevice = reading.read(
        record({ operatingDeviceName: z.nullable(z.string()) }),
        exchange.answerBody,
      );
      return { kind: DeviceContactAnswerKind.NOT_OPERATING_DEVICE, ...operatingDevice };
    }
    checkNotDelivered(OPERATION_ID, answer);
    return { kind: DeviceContactAnswerKind.NOT_DELIVERED };
  }
}
