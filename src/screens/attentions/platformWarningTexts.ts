import type { Attention } from '#screens/catalogue/product/productDetail.ts';
import { parsedJsonOf } from '#shared/parsedJson.ts';
import { isBodyObject } from '#shared/serverClient/serverBodyReading.ts';

type ContentIssueWarning = NonNullable<Attention['contentIssueWarning']>;

type WarningPieces = {
  readonly headerText: string | null;
  readonly text: string;
  readonly guideLinkTexts: readonly string[];
  readonly footerText: string | null;
  readonly footerGuideLinkTexts: readonly string[];
};

/** The lines of what a marketplace warned of. Of several errors, the one that says most. */
export function listingWarningTextsOf(warningContent: unknown): readonly string[] {
  const errors = isBodyObject(warningContent) ? warningContent.errors : null;
  if (!Array.isArray(errors)) return [];
  const [richest] = errors
    .flatMap(warningPiecesIn)
    .toSorted((one, other) => richnessOf(other) - richnessOf(one));
  if (!richest) return [];
  const { headerText, text, guideLinkTexts, footerText, footerGuideLinkTexts } = richest;
  return [headerText, text, ...guideLinkTexts, footerText, ...footerGuideLinkTexts].filter(
    (line) => line !== null,
  );
}

export function contentIssueWarningTextsOf({
  platformMessage,
}: ContentIssueWarning): readonly string[] {
  return listingWarningTextsOf({ errors: [{ message: platformMessage }] });
}

/** Reads a marketplace's answer as the server keeps it. */
export function contentIssueWarningOfPlatformResponse(
  response: Readonly<Record<string, unknown>>,
): ContentIssueWarning {
  return {
    errorNumber: filledTextOf(response.error_number),
    platformErrorCode: filledTextOf(response.platform_error_code),
    platformMessage: filledTextOf(response.platform_message),
  };
}

function warningPiecesIn(error: unknown): readonly WarningPieces[] {
  const message = isBodyObject(error) ? filledTextOf(error.message) : null;
  if (message === null) return [];
  const parsed = parsedJsonOf(message);
  const structured = isBodyObject(parsed) ? parsed : {};
  const text = filledTextOf(structured.text);
  if (text === null) {
    return [
      {
        headerText: null,
        text: message,
        guideLinkTexts: [],
        footerText: null,
        footerGuideLinkTexts: [],
      },
    ];
  }
  const footer = isBodyObject(structured.footer) ? structured.footer : {};
  return [
    {
      headerText: isBodyObject(structured.header) ? filledTextOf(structured.header.text) : null,
      text,
      guideLinkTexts: guideLinkTextsOf(structured.guide_links),
      footerText: filledTextOf(footer.text),
      footerGuideLinkTexts: guideLinkTextsOf(footer.guide_links),
    },
  ];
}

function richnessOf({ headerText, footerText, guideLinkTexts }: WarningPieces): number {
  return [headerText !== null, footerText !== null, guideLinkTexts.length > 0].filter(Boolean)
    .length;
}

function guideLinkTextsOf(guideLinks: unknown): readonly string[] {
  if (!Array.isArray(guideLinks)) return [];
  return guideLinks.flatMap((guideLink: unknown) => {
    if (!isBodyObject(guideLink)) return [];
    const text = filledTextOf(guideLink.text);
    const link = filledTextOf(guideLink.link);
    return text === null || link === null ? [] : [`${text}: ${link}`];
  });
}

function filledTextOf(value: unknown): string | null {
  return typeof value === 'string' && value !== '' ? value : null;
}
