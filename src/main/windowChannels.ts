import { type IpcMainEvent, type IpcMainInvokeEvent, ipcMain, type WebContents } from 'electron';
import { isApplicationPageAddress } from '#main/windows/applicationPagePolicy.ts';
import type {
  AskingMember,
  HearingMember,
  TellingMember,
  WindowRole,
} from '#shared/windowBridge/bridgeMembers.ts';
import { hostLog } from './hostLog.ts';

/** Nothing that a page passes has been read yet. */
type Unread<Values extends readonly unknown[]> = { [Index in keyof Values]: unknown };

type CallOf<Member> = Member extends AskingMember<infer Asked> ? Asked : never;
export type NoticeValuesOf<Member> = Member extends HearingMember<infer Values> ? Values : never;

type RequestAnswering<Member> = (
  ...values: Unread<Parameters<CallOf<Member>>>
) => ReturnType<CallOf<Member>> | Promise<ReturnType<CallOf<Member>>>;

const pageByRole = new Map<WindowRole, WebContents>();

/** Gives a function to call when the window is gone. */
export function registerWindowPage(role: WindowRole, page: WebContents): () => void {
  pageByRole.set(role, page);
  return () => {
    if (pageByRole.get(role) === page) pageByRole.delete(role);
  };
}

export function isWindowOpen(role: WindowRole): boolean {
  return pageByRole.get(role)?.isDestroyed() === false;
}

/**
 * Answers the windows that the channel is open to. A call from elsewhere gets the refusal, or is
 * rejected when the channel has none.
 */
export function answerWindowRequest<Member extends AskingMember>(
  member: Member,
  answer: RequestAnswering<Member>,
  refuse?: RequestAnswering<Member>,
): void {
  ipcMain.handle(member.channel, async (event, ...values) => {
    const passed = values as Unread<Parameters<CallOf<Member>>>; // each is read as unknown
    if (isFromAllowedWindow(member, event)) return answer(...passed);
    if (refuse) return refuse(...passed);
    throw new Error(`${member.channel} is not open to this page`);
  });
}

/** Values from other windows come too: the receiver drops them, and can log that in words of its own. */
export function receiveWindowReport(
  member: TellingMember,
  receive: (value: unknown, isFromAllowedWindow: boolean) => void,
): void {
  ipcMain.on(member.channel, (event, value: unknown) =>
    receive(value, isFromAllowedWindow(member, event)),
  );
}

/** Gives whether the notice was sent; a window that is not open gets none. */
export function sendHostNotice<Member extends HearingMember>(
  role: WindowRole,
  { channel }: Member,
  ...values: NoticeValuesOf<Member>
): boolean {
  const page = pageByRole.get(role);
  if (!page || page.isDestroyed()) return false;
  try {
    page.send(channel, ...values);
    return true;
  } catch (failure) {
    hostLog.warn(`[device] ${channel} を窓へ送れなかった`, failure);
    return false;
  }
}

/** Null for everything but the application's own page in one of our two windows. */
export function windowRoleOf({
  sender,
  senderFrame,
}: IpcMainEvent | IpcMainInvokeEvent): WindowRole | null {
  const isOwnPage =
    senderFrame !== null &&
    senderFrame.parent === null &&
    isApplicationPageAddress(senderFrame.url);
  const found = [...pageByRole].find(([, page]) => page === sender);
  return isOwnPage && found ? found[0] : null;
}

function isFromAllowedWindow(
  { channel, windows }: AskingMember | TellingMember,
  event: IpcMainEvent | IpcMainInvokeEvent,
): boolean {
  const role = windowRoleOf(event);
  const isAllowed = role !== null && windows.includes(role);
  if (!isAllowed) hostLog.warn(`[device] ${channel} を受け取らない（${role ?? '知らない頁'}）`);
  return isAllowed;
}
