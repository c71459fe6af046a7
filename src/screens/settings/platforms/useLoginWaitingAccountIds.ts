import { useEffect, useState } from 'react';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import {
  loginWaitingAccountIdsOf,
  SELLER_ATTENTION_READING_PAGING,
  SELLER_ATTENTION_READING_QUERY,
} from '#screens/catalogue/productList/sellerAttentionReading.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { ProductListReadingPort } from '#screens/server/productList/productListServer.ts';

const NONE_KNOWN: ReadonlySet<number> = new Set();

/** The accounts that wait for a login on the main PC. Any other PC learns of them only from the server. */
export function useLoginWaitingAccountIds(
  port: ProductListReadingPort | undefined,
  settingsReadingNumber: number,
): ReadonlySet<number> {
  const [accountIds, setAccountIds] = useState(NONE_KNOWN);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each reading of the settings asks anew
  useEffect(() => {
    let isLatest = true;
    const read = async () => {
      const answer = await port?.readProductList(
        SELLER_ATTENTION_READING_QUERY,
        SELLER_ATTENTION_READING_PAGING,
        ScreenOperation.OPEN_SETTINGS,
      );
      if (!isLatest || answer?.kind !== ServerAnswerKind.DONE) return;
      setAccountIds(loginWaitingAccountIdsOf(answer.doneBody.sellerAttentions));
    };
    void read();
    return () => {
      isLatest = false;
    };
  }, [port, settingsReadingNumber]);
  return accountIds;
}
