import {
  BUILT_IN_SELVIO_API_BASE_URL,
  decideEndstateServerBaseUrl,
  type ServerBaseUrlDecision,
} from '#shared/serverClient/serverBaseUrl.ts';
import { windowBridge } from '#shared/windowBridge/windowBridge.ts';

/** The server that the host process speaks to as well. */
export function decideWindowServerBaseUrl(): ServerBaseUrlDecision {
  return decideEndstateServerBaseUrl(windowBridge().serverBaseUrl ?? BUILT_IN_SELVIO_API_BASE_URL);
}
