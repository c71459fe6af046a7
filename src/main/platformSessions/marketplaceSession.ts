import { type Session, session, type WebContents } from 'electron';
import { cookieSessionNameOf } from './cookieSessionPolicy.ts';

/** The cookies of a marketplace. Its pages get no permission of any kind. */
export function marketplaceSessionOf(platformKey: string): Session {
  const marketplaceSession = session.fromPartition(cookieSessionNameOf(platformKey));
  marketplaceSession.setPermissionRequestHandler((_page, _permission, answer) => answer(false));
  marketplaceSession.setPermissionCheckHandler(() => false);
  return marketplaceSession;
}

/** A page that wants the seller to be asked before it is left would stay, and nobody would be asked. */
export function allowLeaving(page: WebContents): void {
  page.on('will-prevent-unload', (event) => event.preventDefault());
}
