import type {
  ImageCategoryInferencePort,
  TitleCategoryInferencePort,
} from '#executor/jobs/adapterPorts/researchPorts.ts';
import type {
  CategoryInferenceMeasurement,
  CategoryInferenceRegistrationRefusal,
} from '#executor/jobs/appMetrics/appMetricBuilders.ts';
import { IntervalJobRunOutcome } from '#executor/jobs/intervalJobs/intervalJobStates.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import {
  adapterOfAccount,
  reportAuthenticationEvidence,
} from '#executor/jobs/ports/platformCallReporting.ts';
import type {
  ImageBytesReader,
  ProductImageUrlsServer,
} from '#executor/jobs/productImages/productImageFetching.ts';
import type { QueuedJob } from '#executor/jobs/queue/jobKinds.ts';
import { isBreakdown } from '#executor/platformSessions/triage/platformTriage.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import {
  CategoryInferenceAction,
  CategoryInferenceKind,
  type CategoryInferenceOutcome,
  CategoryInferenceOutcomeKind,
  type CategoryInferenceRegistrationAnswer,
  CategoryInferenceRegistrationAnswerKind,
  type CategoryInferenceTarget,
  type CategoryInferenceTargetsAnswer,
  CategoryInferenceTargetsAnswerKind,
  type CategoryInferenceToRegister,
  type PhotoTrial,
  PhotoTrialKind,
} from '../shared/categoryInferenceKinds.ts';
import { LoginEvidenceProcessing } from '../shared/loginStatePolicy.ts';
import { CategoryInferenceJobErrorNumber } from './categoryInferenceErrorNumber.ts';
import {
  attemptsAfterInferenceOutcome,
  attemptsAfterRegistration,
  attemptsAfterStartingInference,
  CATEGORY_INFERENCE_RUN_NOT_STARTED,
  categoryInferenceTargetLimitOf,
  checkCategoryInferenceTargetInput,
  decideCategoryInferenceAction,
  hasCategoryInferenceRunContinuation,
  isCategoryInferenceRegistrationDelivered,
  LISTING_SETTING_INFERENCE_INTERVAL_MILLISECONDS,
  loggedOutOutcome,
  MAX_LISTING_SETTINGS_PER_INFERENCE_RUN,
  NO_CATEGORY_INFERENCE_ATTEMPTS,
  runProgressAfterHandledTarget,
  shouldRunCategoryInference,
  shouldStopRunAfter,
  unreportedCategoryInferenceOf,
} from './categoryInferenceRunPolicy.ts';
import {
  nextPhotoInferenceStep,
  outcomeAfterAllPhotos,
  outcomeWithoutPhotoUrls,
  PHOTO_INFERENCE_INTERVAL_MILLISECONDS,
  photoTrialOf,
  startPhotoInference,
  titleInferenceOutcomeOf,
} from './photoInferencePolicy.ts';

export type CategoryInferenceServer = {
  readonly readCategoryInferenceTargets: (
    platformAccountId: string,
    limit: number,
  ) => Promise<CategoryInferenceTargetsAnswer>;
  readonly registerCategoryInference: (
    categoryInference: CategoryInferenceToRegister,
  ) => Promise<CategoryInferenceRegistrationAnswer>;
};

export type CategoryInferenceRunPorts = Pick<
  JobPorts,
  | 'accounts'
  | 'breakdownsOverContent'
  | 'clock'
  | 'delayTimer'
  | 'loginEvidence'
  | 'platformAdapters'
> & {
  readonly categoryInferenceServer: CategoryInferenceServer;
  readonly categoryInferenceLoginRequirements: {
    /** Null when the server declares nothing. */
    readonly requiresLoginForCategoryInference: (platformCode: string) => boolean | null;
  };
  readonly productImageUrls: ProductImageUrlsServer;
  readonly imageBytes: ImageBytesReader;
  readonly categoryInferenceMeasurements: {
    readonly measureCategoryInferenceOutcome: (
      measurement: CategoryInferenceMeasurement & {
        readonly triedPhotoCount: number;
        readonly candidateCount: number;
        readonly photoCountOfInput: number;
      },
    ) => void;
    readonly measureCategoryInferenceRegistrationRefused: (
      refusal: CategoryInferenceRegistrationRefusal & { readonly listingSettingId: string },
    ) => void;
  };
};

export type CategoryInferenceRunEnding = {
  readonly intervalJobRunOutcome: IntervalJobRunOutcome;
  /** The job runs again after those that wait. */
  readonly hasContinuation: boolean;
};

type InferencePort = ImageCategoryInferencePort | TitleCategoryInferencePort;

type HandledTarget = {
  readonly isRegistered: boolean;
  readonly isInferred: boolean;
  readonly isRunStopped: boolean;
};

const COMPONENT_NAME = 'CategoryInferenceRun';

/** Asks marketplaces which categories they suggest for products, a few listing settings a run. */
export class CategoryInferenceRun {
  readonly #ports: CategoryInferenceRunPorts;
  #attempts = NO_CATEGORY_INFERENCE_ATTEMPTS;

  constructor(ports: CategoryInferenceRunPorts) {
    this.#ports = ports;
  }

  async inferCategoriesOf({
    platformAccountId,
  }: Pick<QueuedJob, 'platformAccountId'>): Promise<CategoryInferenceRunEnding> {
    const { accounts, categoryInferenceLoginRequirements, categoryInferenceServer } = this.#ports;
    const { adapter, platformCode } = adapterOfAccount(
      this.#ports,
      platformAccountId,
      COMPONENT_NAME,
    );
    const requiresLogin =
      categoryInferenceLoginRequirements.requiresLoginForCategoryInference(platformCode);
    const isLoggedIn = accounts.listLoggedInAccountIds().includes(platformAccountId);
    if (!shouldRunCategoryInference(requiresLogin, isLoggedIn)) {
      this.#measure(platformCode, loggedOutOutcome(), 0);
      return endingOf(IntervalJobRunOutcome.SUCCEEDED);
    }
    const answer = await categoryInferenceServer.readCategoryInferenceTargets(
      platformAccountId,
      categoryInferenceTargetLimitOf(this.#attempts, this.#ports.clock.now()),
    );
    if (answer.kind !== CategoryInferenceTargetsAnswerKind.READ) {
      return endingOf(IntervalJobRunOutcome.FAILED);
    }
    const { categoryInferenceKind, categoryInferenceTargets } = answer;
    if (!categoryInferenceKind) return endingOf(IntervalJobRunOutcome.SUCCEEDED);
    const port = adapter.categoryInference;
    if (port?.inferenceKind !== categoryInferenceKind) {
      throw new CallerMistakeError(
        CategoryInferenceJobErrorNumber.CATEGORY_INFERENCE_PORT_NOT_MATCHING_KIND,
        { categoryInferenceKind, platformCode, portInferenceKind: port?.inferenceKind ?? null },
      );
    }
    const hasContinuation = await this.#handleTargets(platformCode, port, categoryInferenceTargets);
    return endingOf(IntervalJobRunOutcome.SUCCEEDED, hasContinuation);
  }

  /** Gives whether the run has a continuation. */
  async #handleTargets(
    platformCode: string,
    port: InferencePort,
    targets: readonly CategoryInferenceTarget[],
  ): Promise<boolean> {
    const { clock } = this.#ports;
    let progress = CATEGORY_INFERENCE_RUN_NOT_STARTED;
    for (const target of targets) {
      const action = decideCategoryInferenceAction(this.#attempts, target, clock.now());
      if (action === CategoryInferenceAction.SKIP) continue;
      if (progress.handledTargetCount >= MAX_LISTING_SETTINGS_PER_INFERENCE_RUN) break;
      if (action === CategoryInferenceAction.INFER) {
        this.#attempts = attemptsAfterStartingInference(this.#attempts, target);
      }
      if (progress.handledTargetCount > 0) {
        await this.#wait(LISTING_SETTING_INFERENCE_INTERVAL_MILLISECONDS);
      }
      const handled =
        action === CategoryInferenceAction.INFER
          ? await this.#inferTarget(platformCode, port, target)
          : {
              isRegistered: await this.#registerUnreported(platformCode, target),
              isInferred: false,
              isRunStopped: false,
            };
      progress = runProgressAfterHandledTarget(progress, handled);
      if (handled.isRunStopped) break;
    }
    return hasCategoryInferenceRunContinuation(progress);
  }

  async #inferTarget(
    platformCode: string,
    port: InferencePort,
    target: CategoryInferenceTarget,
  ): Promise<HandledTarget> {
    checkCategoryInferenceTargetInput(port.inferenceKind, target, COMPONENT_NAME);
    const outcome =
      port.inferenceKind === CategoryInferenceKind.IMAGE
        ? await this.#inferFromPhotos(port, target)
        : titleInferenceOutcomeOf(await port.inferCategoriesFromTitle(target.title ?? ''));
    this.#attempts = attemptsAfterInferenceOutcome(this.#attempts, target, outcome, {
      isJudged: await this.#isJudged(platformCode, target, outcome),
      now: this.#ports.clock.now(),
    });
    this.#measure(platformCode, outcome, target.imagePaths.length);
    if (outcome.kind === CategoryInferenceOutcomeKind.NOT_RECORDED && outcome.triage) {
      reportAuthenticationEvidence(
        this.#ports.loginEvidence,
        platformCode,
        outcome.triage,
        LoginEvidenceProcessing.READING,
      );
    }
    return {
      isRegistered: await this.#registerUnreported(platformCode, target),
      isInferred: true,
      isRunStopped: shouldStopRunAfter(outcome),
    };
  }

  async #isJudged(
    platformCode: string,
    { categoryInferenceInputHash, listingSettingId }: CategoryInferenceTarget,
    outcome: CategoryInferenceOutcome,
  ): Promise<boolean> {
    const triage = 'triage' in outcome ? outcome.triage : null;
    if (!triage || !isBreakdown(triage)) return false;
    const { breakdownsOverContent, clock } = this.#ports;
    const name = `category of ${listingSettingId}`;
    const asked = { platformCode, name, content: categoryInferenceInputHash };
    return breakdownsOverContent.isJudgement(asked, triage, clock.now());
  }

  async #inferFromPhotos(
    port: ImageCategoryInferencePort,
    { imagePaths, productId }: CategoryInferenceTarget,
  ): Promise<CategoryInferenceOutcome> {
    let progress = startPhotoInference(imagePaths.length, port.maxImagesToTry);
    const reading = await this.#ports.productImageUrls.readProductImageUrls(productId);
    if (!reading.isRead) return outcomeWithoutPhotoUrls();
    const urlByPath = new Map(
      reading.imageUrls.map(({ imagePath, signedUrl }) => [imagePath, signedUrl]),
    );
    for (const [displayOrder, imagePath] of imagePaths.entries()) {
      if (displayOrder > 0) await this.#wait(PHOTO_INFERENCE_INTERVAL_MILLISECONDS);
      const photo = { displayOrder, imagePath, signedUrl: urlByPath.get(imagePath) };
      const step = nextPhotoInferenceStep(progress, await this.#tryPhoto(port, photo));
      if (step.isSettled) return step.outcome;
      progress = step.progress;
    }
    return outcomeAfterAllPhotos(progress);
  }

  async #tryPhoto(
    port: ImageCategoryInferencePort,
    photo: {
      readonly displayOrder: number;
      readonly imagePath: string;
      readonly signedUrl: string | undefined;
    },
  ): Promise<PhotoTrial> {
    const { displayOrder, imagePath, signedUrl } = photo;
    const image =
      signedUrl === undefined
        ? ({ isRead: false } as const)
        : await this.#ports.imageBytes.readImageBytes(signedUrl);
    if (!image.isRead) return { kind: PhotoTrialKind.PHOTO_NOT_FETCHED };
    const { contentType, fileBytes } = image;
    const fileName = imagePath.slice(imagePath.lastIndexOf('/') + 1);
    return photoTrialOf(
      await port.inferCategoriesFromImage({ fileBytes, contentType, fileName, displayOrder }),
    );
  }

  /** Gives whether there was a result and the server has answered to it. */
  async #registerUnreported(
    platformCode: string,
    target: CategoryInferenceTarget,
  ): Promise<boolean> {
    const { categoryInferenceMeasurements, categoryInferenceServer } = this.#ports;
    const unreported = unreportedCategoryInferenceOf(this.#attempts, target);
    if (!unreported) return false;
    const answer = await categoryInferenceServer.registerCategoryInference(unreported);
    this.#attempts = attemptsAfterRegistration(this.#attempts, target, answer);
    if (answer.kind === CategoryInferenceRegistrationAnswerKind.REFUSED) {
      const { listingSettingId } = target;
      const { errorNumber } = answer;
      categoryInferenceMeasurements.measureCategoryInferenceRegistrationRefused({
        platformCode,
        listingSettingId,
        errorNumber,
      });
    }
    return isCategoryInferenceRegistrationDelivered(answer);
  }

  #measure(platformCode: string, outcome: CategoryInferenceOutcome, photoCountOfInput: number) {
    const notRecorded = outcome.kind === CategoryInferenceOutcomeKind.NOT_RECORDED ? outcome : null;
    this.#ports.categoryInferenceMeasurements.measureCategoryInferenceOutcome({
      platformCode,
      outcomeKind: outcome.kind,
      notRecordedReason: notRecorded?.notRecordedReason ?? null,
      errorNumber: notRecorded?.errorNumber ?? null,
      triedPhotoCount: outcome.triedPhotoCount,
      candidateCount:
        outcome.kind === CategoryInferenceOutcomeKind.HAS_CANDIDATES
          ? outcome.inferredCategoryIds.length
          : 0,
      photoCountOfInput,
    });
  }

  #wait(milliseconds: number): Promise<void> {
    return new Promise((resolve) => {
      this.#ports.delayTimer.runAfter(milliseconds, resolve);
    });
  }
}

function endingOf(
  intervalJobRunOutcome: IntervalJobRunOutcome,
  hasContinuation = false,
): CategoryInferenceRunEnding {
  return { intervalJobRunOutcome, hasContinuation };
}
