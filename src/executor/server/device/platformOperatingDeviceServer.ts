import { OperatingDeviceSwitchAnswerKind } from '#executor/jobs/executor/jobExecutorOutcomes.ts';
import { ServerAnswerKind } from '#shared/serverClient/serverAnswer.ts';
import { checkNotDelivered, ExecutorServerPort } from '../executorServerPort.ts';

export class SelvioPlatformOperatingDeviceServer extends ExecutorServerPort {
  async switchPlatformOperatingDevice({
    deviceId,
    deviceName,
    shouldTakeOver,
  }: {
    readonly deviceId: string;
    readonly deviceName: string;
    readonly shouldTakeOver: boolean;
  }): Promise<OperatingDeviceSwitchAnswerKind> {
    const answer = await this.post('api/platform-operating-devices/', {
      device_id: deviceId,
      device_name: deviceName,
      should_take_over: shouldTakeOver,
    });
    if (answer.kind === ServerAnswerKind.DONE) return OperatingDeviceSwitchAnswerKind.SWITCHED;
    if (answer.kind === ServerAnswerKind.REFUSED) {
      return OperatingDeviceSwitchAnswerKind.OTHER_DEVICE_OPERATING;
    }
    checkNotDelivered('switch_platform_operating_device', answer);
    return OperatingDeviceSwitchAnswerKind.NOT_DELIVERED;
  }
}
