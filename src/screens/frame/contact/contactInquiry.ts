import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import type { SelvioServerClient } from '#shared/serverClient/selvioServerClient.ts';

export type ContactInquiry = {
  readonly name: string;
  readonly email: string;
  readonly subject: string;
  readonly message: string;
  /** Empty, unless a machine filled in the form. */
  readonly website: string;
};

type InquirySending =
  { readonly ok: true } | { readonly ok: false; readonly status: number; readonly detail?: string };

type Sender = Pick<ContactInquiry, 'name' | 'email'>;

/** Neither of them ever rejects. */
export type InquiryPorts = {
  /** The seller's name and mail address; null when they can't be read. */
  readonly fetchContactDefaults: () => Promise<Sender | null>;
  /** A server that was not reached gives the status 503. */
  readonly submitInquiry: (inquiry: ContactInquiry) => Promise<InquirySending>;
};

export function createInquiryPorts({
  createServerClient,
}: Pick<ScreenHost, 'createServerClient'>): InquiryPorts {
  const creation = createServerClient();
  const send: SelvioServerClient['send'] = async (...request) =>
    creation.isCreated ? creation.serverClient.send(...request) : { isReached: false };
  return {
    fetchContactDefaults: async () => {
      const exchange = await send('GET', 'api/contact/defaults/', null);
      if (!exchange.isReached || exchange.httpStatus !== 200) return null;
      const { email, name }: Body = Object(exchange.answerBody);
      return { name: textOf(name) ?? '', email: textOf(email) ?? '' };
    },
    submitInquiry: async (inquiry) => {
      const exchange = await send('POST', 'api/contact/inquiries/', inquiry);
      if (!exchange.isReached) return { ok: false, status: 503 };
      const { answerBody, httpStatus: status } = exchange;
      return status >= 200 && status < 300
        ? { ok: true }
        : { ok: false, status, detail: detailOf(Object(answerBody)) };
    },
  };
}

type Body = Readonly<Record<string, unknown>>;

/** The server's reason, or what it says about the first field that it does not take. */
function detailOf(body: Body): string | undefined {
  return (
    textOf(body.detail) ??
    Object.values(body)
      .map((value) => textOf(Array.isArray(value) ? value[0] : value))
      .find((text) => text !== undefined)
  );
}

function textOf(value: unknown): string | undefined {
  return typeof value === 'string' ? value : undefined;
}
