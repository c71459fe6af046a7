import * as z from 'zod/mini';
import {
  type Announcement,
  type AnnouncementReading,
  type AnnouncementSchedule,
  AnnouncementSource,
  announcement,
  announcementSchedule,
} from '#screens/catalogue/notices/announcement.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { parsedJsonOf } from '#shared/parsedJson.ts';
import { readAs } from '#shared/relayedValues.ts';
import type { HttpSending } from '#shared/serverClient/httpSending.ts';
import type { SelvioServerClient } from '#shared/serverClient/selvioServerClient.ts';
import {
  readServerAnswer,
  type ServerAnswer,
  ServerAnswerKind,
} from '#shared/serverClient/serverAnswer.ts';
import { readNothing, ServerBodyReading } from '#shared/serverClient/serverBodyReading.ts';
import { serverIdOf } from '#shared/serverClient/serverIds.ts';
import { listOf, type RecordOf, record } from '#shared/serverClient/serverRecords.ts';
import { ScreenServerPort } from '../screenServerPort.ts';

/** For one reading: the address changes with the time. */
type FallbackSource = { readonly httpSending: HttpSending; readonly fallbackUrl: string };

export class SelvioAnnouncementServer {
  readonly #serverClient: Pick<SelvioServerClient, 'send'>;
  readonly #fallbackSource: FallbackSource;

  constructor(serverClient: Pick<SelvioServerClient, 'send'>, fallbackSource: FallbackSource) {
    this.#serverClient = serverClient;
    this.#fallbackSource = fallbackSource;
  }

  readonly readAnnouncements = async (): Promise<AnnouncementReading> => {
    const answer = readServerAnswer(
      await this.#serverClient.send('GET', 'api/announcements/', null),
    );
    if (answer.kind === ServerAnswerKind.DONE) return announcementsOfAnswer(answer);
    const isServerDown =
      answer.kind === ServerAnswerKind.NOT_REACHED ||
      (answer.kind === ServerAnswerKind.NOT_ACCEPTED && answer.httpStatus >= 500);
    return isServerDown
      ? readFallbackFile(this.#fallbackSource)
      : { source: AnnouncementSource.NONE };
  };
}

/** For a window in which nobody has logged in. */
export class SelvioAnnouncementFallbackReading {
  readonly #fallbackSource: FallbackSource;

  constructor(fallbackSource: FallbackSource) {
    this.#fallbackSource = fallbackSource;
  }

  readonly readAnnouncements = () => readFallbackFile(this.#fallbackSource);
}

export class SelvioAnnouncementReadMarkingServer extends ScreenServerPort {
  readonly markAnnouncementAsRead = async (announcementId: string) => {
    const operationId = 'mark_announcement_as_read';
    return this.ask({
      operationId,
      post: 'api/announcement-reads/',
      body: { announcement_id: serverIdOf(operationId, 'announcement_id', announcementId) },
      readDoneBody: readNothing,
    });
  };
}

function announcementsOfAnswer({
  answerBody,
  httpStatus,
}: Extract<ServerAnswer, { kind: ServerAnswerKind.DONE }>): AnnouncementReading {
  const reading = new ServerBodyReading('read_announcements', httpStatus);
  try {
    const { announcements } = reading.read(ANSWER, answerBody);
    return {
      source: AnnouncementSource.SERVER,
      announcements: announcements.flatMap((one) => withPages(one, null)),
    };
  } catch (failure) {
    if (!(failure instanceof CallerMistakeError)) throw failure;
    return { source: AnnouncementSource.SERVER_ANSWER_MISMATCHED, mismatch: failure };
  }
}

const ANSWER = record({ announcements: listOf(announcement) });

async function readFallbackFile({
  fallbackUrl,
  httpSending,
}: FallbackSource): Promise<AnnouncementReading> {
  const reply = await httpSending.sendHttpRequest({
    method: 'GET',
    url: fallbackUrl,
    headers: {},
    body: null,
  });
  if (!reply.isReached) return { source: AnnouncementSource.NONE };
  const { bodyText, httpStatus } = reply;
  const isThere = httpStatus >= 200 && httpStatus < 300;
  return {
    source: AnnouncementSource.FALLBACK,
    announcements: (isThere ? entriesOfFile(bodyText) : []).flatMap((entry) => {
      const read = announcement.safeParse(entry);
      const schedule = announcementSchedule.safeParse(entry);
      // An entry that can't be read does not hide the others.
      return read.success && schedule.success ? withPages(read.data, schedule.data) : [];
    }),
  };
}

function entriesOfFile(bodyText: string): readonly unknown[] {
  return readAs(FILE)(parsedJsonOf(bodyText))?.announcements ?? [];
}

const FILE = record({ announcements: z.array(z.unknown()) });

/** None for an announcement without pages. */
function withPages(
  { pages: [firstPage, ...pages], ...content }: RecordOf<typeof announcement>,
  schedule: AnnouncementSchedule | null,
): readonly Announcement[] {
  return firstPage ? [{ ...content, schedule, pages: [firstPage, ...pages] }] : [];
}
