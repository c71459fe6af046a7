import { joinedBytesOf } from './joinedBytes.ts';
import {
  type FormField,
  MultipartFilePlacement,
  type PlatformRequest,
  type PlatformRequestBody,
  PlatformRequestBodyKind,
} from './platformRequest.ts';

export type EncodedRequestBody = {
  /** The request's headers, with the body's type unless the request names one of its own. */
  readonly headers: Readonly<Record<string, string>>;
  readonly bodyBytes: Uint8Array | null;
};

export function encodedRequestBodyOf(
  request: Pick<PlatformRequest, 'headers' | 'body'>,
  newBoundary: () => string,
): EncodedRequestBody {
  const { contentType, bodyBytes } = encodedBodyOf(request.body, newBoundary);
  const hasOwnContentType = Object.keys(request.headers).some(
    (name) => name.toLowerCase() === 'content-type',
  );
  return {
    headers:
      contentType === null || hasOwnContentType
        ? request.headers
        : { ...request.headers, 'content-type': contentType },
    bodyBytes,
  };
}

function encodedBodyOf(
  body: PlatformRequestBody,
  newBoundary: () => string,
): { readonly contentType: string | null; readonly bodyBytes: Uint8Array | null } {
  switch (body.kind) {
    case PlatformRequestBodyKind.NONE:
      return { contentType: null, bodyBytes: null };
    case PlatformRequestBodyKind.TEXT:
      return { contentType: body.contentType, bodyBytes: bytesOfText(body.bodyText) };
    case PlatformRequestBodyKind.FORM_FIELDS:
      return {
        contentType: 'application/x-www-form-urlencoded',
        bodyBytes: bytesOfText(
          new URLSearchParams(
            body.formFields.map(({ fieldName, fieldText }) => [fieldName, fieldText]),
          ).toString(),
        ),
      };
    case PlatformRequestBodyKind.MULTIPART: {
      const boundary = newBoundary();
      return {
        contentType: `multipart/form-data; boundary=${boundary}`,
        bodyBytes: multipartBytesOf(body, boundary),
      };
    }
  }
}

function multipartBytesOf(
  body: Extract<PlatformRequestBody, { kind: PlatformRequestBodyKind.MULTIPART }>,
  boundary: string,
): Uint8Array {
  const fields = body.formFields.map((field) => bytesOfText(formFieldPartOf(field, boundary)));
  const files = body.files.flatMap((file) => [
    bytesOfText(
      `--${boundary}\r\nContent-Disposition: form-data; name="${quotedNameOf(file.fieldName)}"; filename="${quotedNameOf(file.fileName)}"\r\nContent-Type: ${file.contentType}\r\n\r\n`,
    ),
    file.fileBytes,
    bytesOfText('\r\n'),
  ]);
  const parts =
    body.filePlacement === MultipartFilePlacement.BEFORE_FORM_FIELDS
      ? [...files, ...fields]
      : [...fields, ...files];
  return joinedBytesOf([...parts, bytesOfText(`--${boundary}--\r\n`)]);
}

function formFieldPartOf({ fieldName, fieldText }: FormField, boundary: string): string {
  return `--${boundary}\r\nContent-Disposition: form-data; name="${quotedNameOf(fieldName)}"\r\n\r\n${fieldText}\r\n`;
}

/** As browsers write names, so that none of them can end its quotes or its line. */
function quotedNameOf(name: string): string {
  return name.replaceAll('\r', '%0D').replaceAll('\n', '%0A').replaceAll('"', '%22');
}

function bytesOfText(text: string): Uint8Array {
  return new TextEncoder().encode(text);
}
