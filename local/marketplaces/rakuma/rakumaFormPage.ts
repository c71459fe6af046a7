import { createHash, randomUUID } from 'node:crypto';
import { z } from 'zod';
import type { ListingOnMarketplace } from '../marketplaceRecords.ts';
import { type MarketplaceAnswer, type MarketplaceRequest, page } from '../marketplaceRoutes.ts';
import type { MarketplaceState } from '../marketplaceState.ts';
import { imageUrlsOf } from './rakumaAnswers.ts';
import { contentOf, draftOf, RakumaRefusal, readForm } from './rakumaRules.ts';

type ServerAction = 'upload' | 'save' | 'publish' | 'session';

/** Such as "item", ["url_id", "9f…", "d"], "edit": the folders of the page in the marketplace's own code. */
type PageSegments = readonly (string | readonly string[])[];

export const NEW_ITEM: PageSegments = ['item', 'new'];
export const editPageOf = (urlId: string): PageSegments => ['item', ['url_id', urlId, 'd'], 'edit'];
export const draftEditPageOf = (draftUrlId: string): PageSegments => [
  'drafts',
  ['url_id', draftUrlId, 'd'],
  'edit',
];

const DEPLOYMENT_MILLISECONDS = 86_400_000;
const SCRIPT_PATH = '/_next/static/chunks/main.js';

/** Where long texts get a row of their own. */
const LONG_TEXT_LENGTH = 1024;

/**
 * The pages with a listing's form, and the actions that their scripts call. The marketplace is deployed
 * anew once a day, and then does nothing for pages that were opened before.
 */
export class RakumaFormPages {
  readonly #state: MarketplaceState;
  readonly #firstDeployment: { readonly id: string; readonly at: number };

  constructor(state: MarketplaceState) {
    this.#state = state;
    this.#firstDeployment = { id: randomUUID(), at: state.now().getTime() };
  }

  newItemPage(request: MarketplaceRequest): MarketplaceAnswer {
    return this.#formPage(request, NEW_ITEM, {});
  }

  editPage(request: MarketplaceRequest, listing: ListingOnMarketplace): MarketplaceAnswer {
    const form = formOf(listing, this.#state.origins.rakumaImage);
    return this.#formPage(request, editPageOf(listing.urlId ?? ''), form);
  }

  draftEditPage(request: MarketplaceRequest, listing: ListingOnMarketplace): MarketplaceAnswer {
    const { draftId, draftUrlId } = draftOf(listing);
    const form = formOf(listing, this.#state.origins.rakumaImage);
    return this.#formPage(request, draftEditPageOf(draftUrlId), { ...form, draftId });
  }

  /** What the loader of the pages has to have loaded before an action's id is found. */
  script(): MarketplaceAnswer {
    const [upload, save, publish] = (['upload', 'save', 'publish'] as const).map((action) =>
      this.#actionIdOf(action),
    );
    return {
      httpStatus: 200,
      headers: { 'content-type': 'text/javascript; charset=utf-8' },
      body: `(() => {
  const modules = {
    11: (e, t) => { t.$ = (id) => (argument) => [id, argument]; },
    23: (e, t) => { t.write = (v, i) => { if (v instanceof FormData) { return "$K"+i.toString(16); } }; },
    31: (e, t, r) => { var n=r(11),u=(0,n.$)("${upload}"); t.upload = (f, s) => u({tempImgId:null,formData:f,isSameUserSession:s}); },
    47: (e, t, r) => { var n=r(11),c=(0,n.$)("${save}"); t.save = (b, i, s) => c({itemRequestBody:b,itemImgsFromTmpBody:i,toDraft:!1,isSameUserSession:s}); },
    59: (e, t, r) => { var n=r(11),d=(0,n.$)("${publish}"); t.publish = (b, i, s) => d({draftsBody:b,draftsImgsFromTmpBody:i,toPublish:!0,isSameUserSession:s}); },
  };
  const load = (id) => { const loaded = {}; modules[id]({}, loaded, load); return loaded; };
  load.m = modules;
  const queue = self.webpackChunk_N_E = self.webpackChunk_N_E || [];
  queue.push = ([, more, start]) => { Object.assign(modules, more); if (start) start(load); };
})();`,
    };
  }

  /**
   * Gives the action's argument and its form, or null for a call from another deployment's page, which
   * is answered with nothing.
   */
  async readCall(
    request: MarketplaceRequest,
    action: ServerAction,
    segments: PageSegments,
  ): Promise<{ readonly argument: object; readonly form: FormData } | null> {
    const { headers } = request;
    const { 'next-router-state-tree': tree, 'x-deployment-id': deploymentId } = headers;
    const isOfThisDeployment =
      headers['next-action'] === this.#actionIdOf(action) &&
      (deploymentId === undefined || deploymentId === this.#deploymentId()) &&
      (tree === undefined || tree === encodeURIComponent(JSON.stringify(sentTreeOf(segments))));
    if (!isOfThisDeployment) return null;

    const form = await request.readForm().catch(() => new FormData());
    const partOf = (reference: string) => jsonOf(form.get(reference.slice(2)));
    const [{ isSameUserSession, ...argument }] = readForm(
      callParts,
      jsonOf(form.get('0'), readTextOf),
    );
    const session = readForm(sessionPart, partOf(isSameUserSession));
    const [token] = readForm(boundPart, partOf(session.bound));
    const isSameUser =
      session.id === this.#actionIdOf('session') &&
      partOf(token) === this.#state.csrfTokenOf(request);
    if (!isSameUser) throw new RakumaRefusal('E10002', 'ログインし直してください');
    return { argument, form };
  }

  #deploymentId(): string {
    const { at, id } = this.#firstDeployment;
    const count = Math.floor((this.#state.now().getTime() - at) / DEPLOYMENT_MILLISECONDS);
    return `dpl_${digestOf(`${id} ${count} ${this.#state.pageGeneration}`).slice(0, 24)}`;
  }

  #actionIdOf(action: ServerAction): string {
    return digestOf(`${this.#deploymentId()} ${action}`).slice(0, 42);
  }

  #formPage(request: MarketplaceRequest, segments: PageSegments, form: Form): MarketplaceAnswer {
    const detail = form.itemFormValues?.detail ?? '';
    const isLong = detail.length >= LONG_TEXT_LENGTH;
    const props = {
      ...form,
      itemFormValues: form.itemFormValues && {
        ...writtenTextsOf(form.itemFormValues),
        ...(isLong && { detail: '$d' }),
      },
      isSameUserSession: '$ha',
    };
    const flight = [
      `0:${JSON.stringify({ P: null, f: [[treeOf(segments), null, null]] })}\n`,
      `a:{"id":"${this.#actionIdOf('session')}","bound":"$@b"}\n`,
      'b:["$@c"]\n',
      `c:${JSON.stringify(this.#state.csrfTokenOf(request))}\n`,
      // No line break ends a row of text.
      isLong ? `d:T${Buffer.byteLength(detail).toString(16)},${detail}` : '',
      `e:${JSON.stringify(['$', '$L5', null, props])}\n`,
    ].join('');
    const middle = Math.floor(flight.length / 2);
    return page(
      '出品する',
      `<form></form>
<script>self.webpackChunk_N_E=self.webpackChunk_N_E||[];(self.__next_f=self.__next_f||[]).push([0])</script>
<script src="${SCRIPT_PATH}?dpl=${this.#deploymentId()}"></script>
${[flight.slice(0, middle), flight.slice(middle)].map(flightScriptOf).join('\n')}`,
    );
  }
}

const callParts = z.tuple([z.looseObject({ isSameUserSession: z.string().regex(/^\$h/) })]);
const bound = z.string().regex(/^\$@/);
const sessionPart = z.strictObject({ id: z.string(), bound });
const boundPart = z.tuple([bound]);

function jsonOf(
  part: FormDataEntryValue | null,
  readValue?: (name: string, value: unknown) => unknown,
): unknown {
  try {
    return JSON.parse(String(part), readValue);
  } catch {
    return null;
  }
}

/** What begins with one "$" refers to another part, and a text of its own has two. */
function readTextOf(_name: string, value: unknown): unknown {
  if (typeof value !== 'string' || !value.startsWith('$')) return value;
  if (value.startsWith('$$')) return value.slice(1);
  if (/^\$[hK][0-9a-f]+$/.test(value)) return value;
  throw new Error(`no part ${value}`);
}

function writtenTextsOf(values: object): object {
  return Object.fromEntries(
    Object.entries(values).map(([name, value]: [string, unknown]) => [
      name,
      typeof value === 'string' && value.startsWith('$') ? `$${value}` : value,
    ]),
  );
}

function digestOf(text: string): string {
  return createHash('sha256').update(text).digest('hex');
}

/** A page writes less of its place than its requests have to bring back. */
const treeOf = (segments: PageSegments): unknown =>
  nodesOf(segments, (isRoot) => (isRoot ? ['$undefined', '$undefined', 16] : []));
const sentTreeOf = (segments: PageSegments): unknown =>
  nodesOf(segments, (isRoot) => [null, null, isRoot ? 16 : 0]);

function nodesOf(
  segments: PageSegments,
  endingOf: (isRoot: boolean) => readonly unknown[],
): unknown {
  return ['', ...segments, '__PAGE__'].reduceRight<unknown>(
    (children, segment, index) => [segment, children ? { children } : {}, ...endingOf(index === 0)],
    null,
  );
}

const flightScriptOf = (chunk: string): string =>
  `<script>self.__next_f.push([1,${JSON.stringify(chunk).replaceAll('<', '\\u003c')}])</script>`;

type Form = {
  readonly itemFormValues?: { readonly detail: string; readonly [name: string]: unknown };
  readonly [name: string]: unknown;
};

function formOf(listing: ListingOnMarketplace, imageOrigin: string): Form {
  const { images, ...fields } = contentOf(listing);
  return {
    itemId: Number(listing.externalItemId),
    itemFormValues: {
      itemName: listing.title,
      detail: fields.detail,
      sellPrice: listing.variants[0]?.price,
      category: fields.category,
      p_category: fields.p_category,
      brand: fields.brand,
      size: fields.size,
      sizeName: fields.size_name,
      status: fields.status,
      carriage: fields.carriage,
      deliveryMethod: fields.delivery_method,
      deliveryDate: fields.delivery_date,
      deliveryArea: fields.delivery_area,
      requestRequired: fields.request_required,
    },
    itemImgs: imageUrlsOf(listing, imageOrigin).map((path, index) => ({
      itemImgId: Number(images[index]?.itemImageId),
      originalPath: path,
      path,
    })),
  };
}
