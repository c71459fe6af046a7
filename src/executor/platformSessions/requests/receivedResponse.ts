import { bytesOfBase64 } from './base64Bytes.ts';
import type { PlatformRequest, PlatformResponse } from './platformRequest.ts';

/** An answer as the host process and the marketplace's pages hand it over. */
type HandedOverResponse = {
  readonly httpStatus: number;
  readonly headers: Readonly<Record<string, string>>;
  /** Base64 text. */
  readonly body: string;
  readonly finalUrl: string;
};

export function platformResponseOf(
  request: Pick<PlatformRequest, 'shouldReceiveBodyBytes'>,
  { httpStatus, headers, body, finalUrl }: HandedOverResponse,
): PlatformResponse {
  const bodyBytes = bytesOfBase64(body);
  return {
    httpStatus,
    headers,
    bodyText: decoderOf(headers['content-type']).decode(bodyBytes),
    finalUrl,
    ...(request.shouldReceiveBodyBytes && { bodyBytes }),
  };
}

function decoderOf(contentType: string | undefined): TextDecoder {
  const charset = /;\s*charset\s*=\s*"?([^\s";]+)/i.exec(contentType ?? '')?.[1];
  try {
    return new TextDecoder(charset);
  } catch {
    // A charset that no browser knows.
    return new TextDecoder();
  }
}
