import type { SelvioServer } from '#local/selvioServer/selvioServer.ts';
import { requestsTo } from '#local/selvioServer/testing/requestsTo.ts';
import type { Tell } from './buyers.ts';

export type SellersRequests = {
  /** Null when the seller's line is down too. */
  readonly post: (
    path: string,
    body: object,
  ) => Promise<Awaited<ReturnType<ReturnType<typeof requestsTo>['post']>> | null>;
};

/** What the seller asks of the server, with a refusal in the story of the life. */
export function sellersRequestsTo(server: SelvioServer, tell: Tell): SellersRequests {
  return {
    post: async (path, body) => {
      try {
        // Made anew for each request, since its access token is good for a minute only.
        const answer = await requestsTo(server).post(path, body);
        if (answer.httpStatus !== 200) tell(`  ${path} is refused: ${JSON.stringify(answer.body)}`);
        return answer;
      } catch (failure) {
        tell(`  ${path} fails: ${failure}`);
        return null;
      }
    },
  };
}
