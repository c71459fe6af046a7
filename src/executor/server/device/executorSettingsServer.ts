import * as z from 'zod/mini';
import { InboxListKind } from '#executor/jobs/adapterPorts/messagePorts.ts';
import { SalesListKind } from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import { ServerAnswerKind } from '#shared/serverClient/serverAnswer.ts';
import {
  fieldOf,
  listOf,
  openChoice,
  type Read,
  readableOnesOf,
  record,
} from '#shared/serverClient/serverRecords.ts';
import { undeliveredTaskServerAnswerOf } from '../executorServerAnswers.ts';
import { ExecutorServerPort, readDoneBody } from '../executorServerPort.ts';

type ExecutorSettingReading<Element> =
  | { readonly isDelivered: true; readonly answer: readonly Element[] }
  | { readonly isDelivered: false; readonly refusedErrorNumber?: string };

/** What the executor has to know before it can start. */
export class SelvioExecutorSettingsServer extends ExecutorServerPort {
  readSalesListSpecs() {
    return this.#readList('api/sales-list-specs/', 'sales_list_specs', salesListSpec);
  }

  readLoginProviders() {
    return this.#readList('api/login-providers/', 'login_providers', loginProvider);
  }

  readSelectedPlatforms() {
    return this.#readList('api/selected-platforms/', 'selected_platforms', selectedPlatform);
  }

  readPlatformDeclarations() {
    return this.#readList('api/platforms/', 'platforms', platformDeclaration);
  }

  async #readList<Element>(
    path: string,
    listName: string,
    element: Read<Element>,
  ): Promise<ExecutorSettingReading<Element>> {
    const operationId = `read_${listName}`;
    const answer = await this.get(path);
    if (answer.kind !== ServerAnswerKind.DONE) {
      return undeliveredTaskServerAnswerOf(operationId, answer);
    }
    const elements = readDoneBody(operationId, answer, fieldOf(listName, readableOnesOf(element)));
    return { isDelivered: true, answer: elements };
  }
}

const salesListSpec = record({ platformCode: z.string(), listKind: z.enum(SalesListKind) });

/** Marketplaces that are logged in to together. */
const loginProvider = record({ platformCodes: listOf(z.string()) });

const selectedPlatform = record({ platformCode: z.string(), isLaunched: z.boolean() });

const platformDeclaration = record({
  platformCode: z.string(),
  /** Null where the server has not settled it. */
  requiresLoginForCategoryInference: z.nullable(z.boolean()),
  /** Without the kinds that only the server knows yet. */
  inboxListKindsToRead: z.pipe(
    listOf(openChoice(InboxListKind)),
    z.transform((listKinds) => listKinds.filter((listKind) => listKind !== null)),
  ),
});
