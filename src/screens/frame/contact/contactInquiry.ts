import { authFetch, authPost } from '#screens/session/selvioSession/authorizedFetch.ts';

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

/** Never rejects. A server that was not reached gives the status 503. */
export async function submitInquiry(inquiry: ContactInquiry): Promise<InquirySending> {
  const response = await authPost('api/contact/inquiries/', inquiry);
  if (response.ok) return { ok: true };
  return { ok: false, status: response.status, detail: detailOf(await bodyOf(response)) };
}

/** The seller's name and mail address; null when they can't be read. */
export async function fetchContactDefaults(): Promise<Pick<
  ContactInquiry,
  'name' | 'email'
> | null> {
  const response = await authFetch('api/contact/defaults/');
  const body = response.ok ? await bodyOf(response) : null;
  return body && { name: textOf(body.name) ?? '', email: textOf(body.email) ?? '' };
}

type Body = Readonly<Record<string, unknown>>;

/** Null when it can't be read. */
async function bodyOf(response: Response): Promise<Body | null> {
  try {
    return Object(await response.json());
  } catch {
    return null;
  }
}

/** The server's reason, or what it says about the first field that it does not take. */
function detailOf(body: Body | null): string | undefined {
  if (!body) return undefined;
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
