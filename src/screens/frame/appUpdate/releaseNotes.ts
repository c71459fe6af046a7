type ParsedReleaseNotes = {
  /** The release should be installed now. */
  readonly required: boolean;
  readonly summary: string;
  readonly details: readonly ReleaseNotesDetail[];
};

type ReleaseNotesDetail = { readonly kind: 'heading' | 'item'; readonly text: string };

const REQUIRED_MARKS: readonly string[] = ['!必須', '!required', '!important'];
const LIST_MARK = /^\s*[-*+・]\s*/;
const HEADING_MARK = /^\s*#*\s*/;

/** The updater gives one text, or one for each release that is skipped. */
export function releaseNotesToText(releaseNotes: unknown): string {
  if (typeof releaseNotes === 'string') return releaseNotes;
  if (!Array.isArray(releaseNotes)) return '';
  return releaseNotes
    .map((release: unknown) => {
      const { note }: Readonly<Record<string, unknown>> = Object(release);
      return typeof note === 'string' ? note : '';
    })
    .filter((note) => note !== '')
    .join('\n\n');
}

/** Null without a summary, which stands first or right after the required mark. */
export function parseReleaseNotes(releaseNotes: unknown): ParsedReleaseNotes | null {
  const lines = releaseNotesToText(releaseNotes).split(/\r\n|\r|\n/);
  const markOrSummaryStart = lines.findIndex((line) => !isBlank(line));
  if (markOrSummaryStart < 0) return null;
  const required = REQUIRED_MARKS.includes(lines[markOrSummaryStart]?.trim() ?? '');
  const summaryStart = markOrSummaryStart + (required ? 1 : 0);
  const blankLine = lines.findIndex((line, index) => index >= summaryStart && isBlank(line));
  const summaryEnd = blankLine < 0 ? lines.length : blankLine;
  const summary = lines
    .slice(summaryStart, summaryEnd)
    .map((line) => line.replace(LIST_MARK, '').trim())
    .filter((text) => text !== '')
    .join(' ');
  if (summary === '') return null;
  const details = lines
    .slice(summaryEnd)
    .map(detailOf)
    .filter(({ text }) => text !== '');
  return { required, summary, details };
}

function isBlank(line: string): boolean {
  return line.trim() === '';
}

function detailOf(line: string): ReleaseNotesDetail {
  return LIST_MARK.test(line)
    ? { kind: 'item', text: line.replace(LIST_MARK, '').trim() }
    : { kind: 'heading', text: line.replace(HEADING_MARK, '').trim() };
}
