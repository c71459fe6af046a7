import { type IpcMainEvent, type IpcMainInvokeEvent, ipcMain, type WebContents } from 'electron';
import { isApplicationPageAddress } from '#main/windows/applicationPagePolicy.ts';
import {
  ALLOWED_WINDOWS_BY_CHANNEL,
  type HostNoticeChannels,
  type WindowReportChannels,
  type WindowRequestChannels,
  type WindowRole,
} from '#shared/windowBridge/windowBridgeChannels.ts';
import { hostLog } from './hostLog.ts';

/** Nothing that a page passes has been read yet. */
type Unread<Values extends readonly unknown[]> = { [Index in keyof Values]: unknown };

type RequestAnswering<Channel extends keyof WindowRequestChannels> = (
  ...values: Unread<Parameters<WindowRequestChannels[Channel]>>
) =>
  | ReturnType<WindowRequestChannels[Channel]>
  | Promise<ReturnType<WindowRequestChannels[Channel]>>;

const pageByRole = new Map<WindowRole, WebContents>();

/** Gives the removal, for when the window is gone. */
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
export function answerWindowRequest<Channel extends keyof WindowRequestChannels>(
  channel: Channel,
  answer: RequestAnswering<Channel>,
  refuse?: RequestAnswering<Channel>,
): void {
  ipcMain.handle(channel, async (event, ...values) => {
    const passed = values as Unread<Parameters<WindowRequestChannels[Channel]>>; // each is read as unknown
    if (isFromAllowedWindow(channel, event)) return answer(...passed);
    if (refuse) return refuse(...passed);
    throw new Error(`${channel} is not open to this page`);
  });
}

/** The receiver drops the value itself when no allowed window sent it, with words of its own. */
export function receiveWindowReport<Channel extends keyof WindowReportChannels>(
  channel: Channel,
  receive: (value: unknown, isFromAllowedWindow: boolean) => void,
): void {
  ipcMain.on(channel, (event, value: unknown) =>
    receive(value, isFromAllowedWindow(channel, event)),
  );
}

/** Gives whether the notice was sent; a window that is not open gets none. */
export function sendHostNotice<Channel extends keyof HostNoticeChannels>(
  role: WindowRole,
  channel: Channel,
  ...values: HostNoticeChannels[Channel]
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
  channel: keyof typeof ALLOWED_WINDOWS_BY_CHANNEL,
  event: IpcMainEvent | IpcMainInvokeEvent,
): boolean {
  const role = windowRoleOf(event);
  const isAllowed = role !== null && ALLOWED_WINDOWS_BY_CHANNEL[channel].includes(role);
  if (!isAllowed) hostLog.warn(`[device] ${channel} を受け取らない（${role ?? '知らない頁'}）`);
  return isAllowed;
}
