import type { TaskServerPortParts } from '#executor/server/tasks/taskServerPort.ts';
import { findRoute } from '#local/findRoute.ts';
import type { FormPart } from '#shared/serverClient/httpSending.ts';
import { PhotoFiles } from '../photoFiles.ts';
import { Refusal, type RouteAnswer } from '../routeAnswer.ts';
import { ROUTES } from '../routes.ts';
import {
  DEMO_SELLER,
  type SellerState,
  type ServerState,
  sellerOf,
  serverStateRecord,
} from '../sellerState.ts';
import { ServerMemory } from '../serverMemory.ts';
import { newServerSwitches } from '../serverSwitches.ts';

type Fields = Readonly<Record<string, unknown>>;

export type PressAnswer = {
  readonly isDone: boolean;
  readonly fields: Fields;
  /** In a word. */
  readonly outcome: string;
};

/** The server's routes and rules on the caller's clock, with neither a network nor a file. */
export class InMemoryServer {
  /** For the ports of the windows and the executor. */
  readonly client: TaskServerPortParts['serverClient'];
  readonly #memory = new ServerMemory(
    () => serverStateRecord.parse({ sellers: [DEMO_SELLER] }),
    null,
  );
  readonly #photoFiles = new PhotoFiles(null);
  readonly #switches = newServerSwitches();
  readonly #now: () => Date;

  constructor(now: () => Date) {
    this.#now = now;
    this.client = {
      send: async (method, apiPath, body) =>
        this.#exchange(method, apiPath, body === null ? {} : JSON.parse(JSON.stringify(body))),
      sendForm: async (apiPath, parts) => this.#exchange('POST', apiPath, formFieldsOf(parts)),
    };
  }

  get seller(): SellerState {
    return sellerOf(this.#memory.state);
  }

  change: ServerMemory['change'] = (step) => this.#memory.change(step);

  /** What the seller does in a window. */
  press(apiPath: string, body: object = {}): PressAnswer {
    const answer = this.#answer('POST', apiPath, { ...body });
    const fields: Fields = { ...(typeof answer.body === 'object' ? answer.body : null) };
    const isDone = answer.httpStatus === 200;
    return {
      isDone,
      fields,
      outcome: isDone ? 'done' : String(fields.refusal_reason ?? answer.httpStatus),
    };
  }

  #exchange(method: string, apiPath: string, body: Fields) {
    const { body: answerBody, httpStatus } = this.#answer(method, apiPath, body);
    return { isReached: true, httpStatus, answerBody } as const;
  }

  #answer(method: string, apiPath: string, body: Fields): RouteAnswer {
    const { pathname, searchParams } = new URL(apiPath, 'http://server/');
    const found = findRoute(ROUTES, method, pathname.slice(1));
    if (!found) throw new Error(`The server has no ${method} ${pathname}.`);
    const step = (state: ServerState) =>
      found.answer.answer({
        slots: found.slots,
        query: Object.fromEntries(searchParams),
        body,
        headers: {},
        state,
        seller: sellerOf(state),
        photoFiles: this.#photoFiles,
        now: this.#now(),
        switches: this.#switches,
        serverAddress: 'http://server',
        isOtherDeviceInUse: false,
      });
    try {
      return method === 'GET' ? step(this.#memory.state) : this.#memory.change(step);
    } catch (failure) {
      // Nobody sends what the server can't read.
      if (!(failure instanceof Refusal) || failure.answer.httpStatus === 400) throw failure;
      return failure.answer;
    }
  }
}

/** Nobody looks at the photos, and reading their files would take time that is none of the shop's. */
function formFieldsOf(parts: readonly FormPart[]): Fields {
  const texts = parts.flatMap((part) => ('text' in part ? [[part.fieldName, part.text]] : []));
  const images = parts.flatMap((part) =>
    'file' in part
      ? [{ fileName: part.fileName, contentType: part.file.type, bytes: new Uint8Array([1]) }]
      : [],
  );
  return { ...Object.fromEntries(texts), ...(images.length > 0 && { images }) };
}
