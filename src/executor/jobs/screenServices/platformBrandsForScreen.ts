import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type {
  BrandListReadingPort,
  PlatformBrand,
} from '#executor/jobs/adapterPorts/researchPorts.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import {
  type PlatformFailureTextsPort,
  reportScreenPlatformCallFailure,
} from '#executor/jobs/ports/platformCallReporting.ts';
import { LoginEvidenceProcessing } from '../shared/loginStatePolicy.ts';
import { ScreenPlatformCallScene } from '../shared/screenPlatformCallFailure.ts';
import type { ScreenCallOutcome } from './screenCallRefusals.ts';

type PlatformBrandsPorts = Pick<JobPorts, 'accounts' | 'platformAdapters' | 'loginEvidence'> & {
  readonly platformFailureTexts: PlatformFailureTextsPort;
};

export enum PlatformBrandsForScreenRefusal {
  BRAND_LIST_READING_ABSENT = 'BRAND_LIST_READING_ABSENT',
  PLATFORM_NOT_LOGGED_IN = 'PLATFORM_NOT_LOGGED_IN',
}

type BrandsOutcome = PlatformCallOutcome<readonly PlatformBrand[]>;

/** Reads a marketplace's brands once, as long as the executor window lives. */
export class PlatformBrandsForScreen {
  readonly #ports: PlatformBrandsPorts;
  /** In progress, or ended with the brands. */
  readonly #readingByPlatformCode = new Map<string, Promise<BrandsOutcome>>();

  constructor(ports: PlatformBrandsPorts) {
    this.#ports = ports;
  }

  async readPlatformBrands(
    platformCode: string,
  ): Promise<ScreenCallOutcome<PlatformBrandsForScreenRefusal, readonly PlatformBrand[]>> {
    const { accounts, platformAdapters } = this.#ports;
    const brandListReading = platformAdapters.get(platformCode)?.brandListReading;
    if (!brandListReading) {
      const refusal = PlatformBrandsForScreenRefusal.BRAND_LIST_READING_ABSENT;
      return { isCalled: false, refusal };
    }
    const isLoggedIn = accounts
      .listLoggedInAccountIds()
      .some((accountId) => accounts.platformCodeOf(accountId) === platformCode);
    if (!isLoggedIn) {
      const refusal = PlatformBrandsForScreenRefusal.PLATFORM_NOT_LOGGED_IN;
      return { isCalled: false, refusal };
    }
    const reading =
      this.#readingByPlatformCode.get(platformCode) ?? this.#read(platformCode, brandListReading);
    return { isCalled: true, platformCallOutcome: await reading };
  }

  #read(platformCode: string, brandListReading: BrandListReadingPort): Promise<BrandsOutcome> {
    const reading = brandListReading.readPlatformBrands();
    this.#readingByPlatformCode.set(platformCode, reading);
    const forget = () => this.#readingByPlatformCode.delete(platformCode);
    reading.then((outcome) => {
      if (outcome.isSucceeded) return;
      forget();
      const { triage } = outcome;
      reportScreenPlatformCallFailure(
        this.#ports,
        { scene: ScreenPlatformCallScene.PLATFORM_BRANDS_READING, platformCode, triage },
        LoginEvidenceProcessing.READING,
      );
    }, forget);
    return reading;
  }
}
