import {
  type Announcement,
  AnnouncementKind,
  type AnnouncementReading,
  type AnnouncementSchedule,
  AnnouncementSource,
} from '#screens/catalogue/notices/announcement.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import type { HttpSending } from '#shared/serverClient/httpSending.ts';
import type { SelvioServerClient } from '#shared/serverClient/selvioServerClient.ts';
import {
  readServerAnswer,
  type ServerAnswer,
  ServerAnswerKind,
} from '#shared/serverClient/serverAnswer.ts';
import {
  type BodyObject,
  isBodyObject,
  objectsOf,
  readNothing,
  ServerBodyReading,
} from '#shared/serverClient/serverBodyReading.ts';
import { serverIdOf, terminalIdOf } from '#shared/serverClient/serverIds.ts';
import { ServerPortErrorNumber } from '#shared/serverClient/serverPortErrorNumber.ts';
import { type BodyReader, ScreenServerPort } from '../screenServerPort.ts';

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
    const entries = reading.listOf(reading.objectOf(answerBody, '本文'), 'announcements');
    return {
      source: AnnouncementSource.SERVER,
      announcements: entries.flatMap((entry) => announcementOf(entry, reading, () => null)),
    };
  } catch (failure) {
    return { source: AnnouncementSource.SERVER_ANSWER_MISMATCHED, mismatch: mismatchOf(failure) };
  }
}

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
  const reading = new ServerBodyReading('announcement_fallback_file', httpStatus);
  const isThere = httpStatus >= 200 && httpStatus < 300;
  return {
    source: AnnouncementSource.FALLBACK,
    announcements: (isThere ? entriesOfFile(bodyText) : []).flatMap((entry) => {
      try {
        return announcementOf(entry, reading, scheduleOf);
      } catch (failure) {
        mismatchOf(failure);
        return []; // the other entries are shown all the same
      }
    }),
  };
}

function entriesOfFile(bodyText: string): readonly unknown[] {
  try {
    const file: unknown = JSON.parse(bodyText);
    return isBodyObject(file) && Array.isArray(file.announcements) ? file.announcements : [];
  } catch {
    return [];
  }
}

/** Any other failure is thrown on. */
function mismatchOf(failure: unknown): CallerMistakeError {
  const { number } = ServerPortErrorNumber.SERVER_ANSWER_NOT_MATCHING_CONTRACT;
  if (failure instanceof CallerMistakeError && failure.errorNumber === number) return failure;
  throw failure;
}

/** None for an announcement without pages. */
function announcementOf(
  entry: unknown,
  reading: ServerBodyReading,
  readSchedule: BodyReader<AnnouncementSchedule | null>,
): readonly Announcement[] {
  const announcement = reading.objectOf(entry, 'announcements[]');
  const fields = {
    announcementId: terminalIdOf(reading.integerOf(announcement, 'id')),
    kind: reading.choiceOf(announcement, 'kind', KIND_BY_SERVER_VALUE),
    title: reading.textOf(announcement, 'title'),
    priority: reading.integerOf(announcement, 'priority'),
    schedule: readSchedule(announcement, reading),
  };
  const [firstPage, ...pages] = objectsOf(reading, announcement, 'pages').map((page) =>
    pageOf(page, reading),
  );
  return firstPage ? [{ ...fields, pages: [firstPage, ...pages] }] : [];
}

const KIND_BY_SERVER_VALUE = Object.fromEntries(
  Object.values(AnnouncementKind).map((kind) => [kind, kind]),
);

function pageOf(page: BodyObject, reading: ServerBodyReading): Announcement['pages'][number] {
  return {
    title: reading.textOf(page, 'title'),
    body: reading.textOf(page, 'body'),
    imageUrl: reading.textOf(page, 'image_url'),
    linkLabel: reading.textOf(page, 'link_label'),
    linkUrl: reading.textOf(page, 'link_url'),
  };
}

const scheduleOf: BodyReader<AnnouncementSchedule> = (announcement, reading) => ({
  startsAt: reading.nullableTimeOf(announcement, 'starts_at'),
  endsAt: reading.nullableTimeOf(announcement, 'ends_at'),
  minimumAppVersion: reading.textOf(announcement, 'min_app_version'),
  maximumAppVersion: reading.textOf(announcement, 'max_app_version'),
});
