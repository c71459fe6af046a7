import { InboxListKind } from '#executor/jobs/adapterPorts/messagePorts.ts';
import type {
  CategoryInferenceLoginDeclaration,
  InboxListDeclaration,
} from '#executor/jobs/intervalJobs/intervalJobs.ts';
import {
  SalesListKind,
  type SalesListSpec,
} from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import { ServerAnswerKind } from '#shared/serverClient/serverAnswer.ts';
import {
  type BodyObject,
  readableOnesOf,
  type ServerBodyReading,
} from '#shared/serverClient/serverBodyReading.ts';
import { openChoice } from '#shared/serverClient/serverRecords.ts';
import { undeliveredTaskServerAnswerOf } from '../executorServerAnswers.ts';
import { ExecutorServerPort, readDoneBody } from '../executorServerPort.ts';

/** Marketplaces that are logged in to together. */
export type LoginProvider = {
  readonly loginProviderCode: string;
  readonly representativePlatformCode: string;
  readonly platformCodes: readonly string[];
};

export type SelectedPlatform = { readonly platformCode: string; readonly isLaunched: boolean };

export type PlatformDeclaration = {
  readonly categoryInferenceLogin: CategoryInferenceLoginDeclaration;
  readonly inboxLists: InboxListDeclaration;
};

export type ExecutorSettingReading<Element> =
  | { readonly isDelivered: true; readonly answer: readonly Element[] }
  | { readonly isDelivered: false; readonly refusedErrorNumber?: string };

/** What the executor has to know before it can start. */
export class SelvioExecutorSettingsServer extends ExecutorServerPort {
  readSalesListSpecs(): Promise<ExecutorSettingReading<SalesListSpec>> {
    return this.#readList('api/sales-list-specs/', 'sales_list_specs', (spec, reading) => ({
      platformCode: reading.textOf(spec, 'platform_code'),
      listKind: reading.choiceOf(spec, 'list_kind', SalesListKind),
    }));
  }

  readLoginProviders(): Promise<ExecutorSettingReading<LoginProvider>> {
    return this.#readList('api/login-providers/', 'login_providers', (provider, reading) => ({
      loginProviderCode: reading.textOf(provider, 'login_provider_code'),
      representativePlatformCode: reading.textOf(provider, 'representative_platform_code'),
      platformCodes: reading.textListOf(provider, 'platform_codes'),
    }));
  }

  readSelectedPlatforms(): Promise<ExecutorSettingReading<SelectedPlatform>> {
    return this.#readList('api/selected-platforms/', 'selected_platforms', (selected, reading) => ({
      platformCode: reading.textOf(selected, 'platform_code'),
      isLaunched: reading.booleanOf(selected, 'is_launched'),
    }));
  }

  readPlatformDeclarations(): Promise<ExecutorSettingReading<PlatformDeclaration>> {
    return this.#readList('api/platforms/', 'platforms', (platform, reading) => {
      const platformCode = reading.textOf(platform, 'platform_code');
      const loginField = 'requires_login_for_category_inference';
      return {
        categoryInferenceLogin: {
          platformCode,
          requiresLoginForCategoryInference:
            platform[loginField] === null ? null : reading.booleanOf(platform, loginField),
        },
        inboxLists: {
          platformCode,
          inboxListKindsToRead: reading
            .listOf(platform, 'inbox_list_kinds_to_read')
            .flatMap((kind) => reading.read(openChoice(InboxListKind), kind) ?? []),
        },
      };
    });
  }

  async #readList<Element>(
    path: string,
    listName: string,
    readElement: (element: BodyObject, reading: ServerBodyReading) => Element,
  ): Promise<ExecutorSettingReading<Element>> {
    const operationId = `read_${listName}`;
    const answer = await this.get(path);
    if (answer.kind !== ServerAnswerKind.DONE) {
      return undeliveredTaskServerAnswerOf(operationId, answer);
    }
    const elements = readDoneBody(operationId, answer, 'answer', (body, reading) =>
      readableOnesOf(reading, body, listName, (element) => readElement(element, reading)),
    );
    return { isDelivered: true, answer: elements };
  }
}
