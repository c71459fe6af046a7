import type { PlatformFailureTextsPort } from '#executor/jobs/ports/platformCallReporting.ts';
import type { ScreenPlatformCallFailure } from '#executor/jobs/shared/screenPlatformCallFailure.ts';
import { ExecutorServerPort } from '../executorServerPort.ts';

export class SelvioPlatformFailureTextServer
  extends ExecutorServerPort
  implements PlatformFailureTextsPort
{
  /** Never fails: a text that doesn't arrive is lost, and nobody waits for it. */
  async registerPlatformFailureText(failure: ScreenPlatformCallFailure): Promise<void> {
    try {
      await this.post('api/platform-failure-texts/', {
        scene: failure.scene,
        platform_code: failure.platformCode,
        error_number: failure.errorNumber,
        platform_error_code: failure.platformErrorCode,
        platform_message: failure.platformMessage,
      });
    } catch {
      // The seller has been told the error number all the same.
    }
  }
}
