import { derivedOnce } from '../derivedOnce.ts';
import type { Attention } from '../products/attention.ts';
import { pendingLinksOf } from '../products/pendingLinkRequest.ts';
import type { Product } from '../products/product.ts';
import { isMarketplaceClosed } from '../sales/salesListProgresses.ts';
import { isReleased } from '../seller/platformAccounts.ts';
import type { SellerSettings } from '../seller/sellerSettings.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import type { SellerState } from '../sellerState.ts';
import type { ListingPage, ListingSetting, ListingTask } from './listing.ts';
import { isInFlight } from './listingTasks.ts';
import { fieldMismatchesOf, priceMismatchesOf } from './mismatches.ts';
import { shownContentOf } from './pageContent.ts';
import { contentToShowOf, withdrawalFailureOf } from './pageSync.ts';

/** Listings that failed, are held or uncertain, and pages that Selvio can't bring in line by itself. */
export function listingAttentionsOf(
  seller: SellerState,
  product: Product,
  now: Date,
): readonly Attention[] {
  return questionsOf(product, sellerSettingsOf(seller)).flatMap(({ attention, setting, task }) => {
    // What is being linked may be the listing in question. Nobody changes the pages of an account that the
    // seller has given up.
    const isClosed = task
      ? isInFlight(task, now) ||
        pendingLinksOf(seller)(product.productId, setting.platformAccountId)
      : isReleased(seller, setting) ||
        // The withdrawal goes out once the marketplace opens again.
        (attention.kind === 'WITHDRAWAL_FAILED' && isMarketplaceClosed(seller, setting));
    return isClosed ? [] : [attention];
  });
}

type Question = {
  readonly attention: Attention;
  readonly setting: ListingSetting;
  readonly task: ListingTask | null;
};

const questionsOf: (product: Product, settings: SellerSettings) => readonly Question[] =
  derivedOnce((product: Product, settings: SellerSettings) =>
    product.listingSettings.flatMap((setting) => [
      ...setting.tasks.flatMap((task) => {
        const attention = attentionOfTask(setting, task);
        return attention ? [{ attention, setting, task }] : [];
      }),
      ...setting.pages
        .filter(({ state }) => state !== 'ENDED')
        .flatMap((page) => attentionsOfPage(product, setting, page, settings))
        .map((attention) => ({ attention, setting, task: null })),
    ]),
  );

const KIND_BY_TASK_STATE = {
  WAITING: null,
  FAILED: 'LISTING_FAILED',
  UNCERTAIN: 'LISTING_RESULT_UNCERTAIN',
  WARNING_HELD: 'WARNING_REPLY_AWAITED',
} as const;

function attentionOfTask(setting: ListingSetting, task: ListingTask): Attention | null {
  const kind = KIND_BY_TASK_STATE[task.state];
  return kind && attentionAbout(setting, task, kind);
}

function attentionAbout(
  { platformAccountId }: ListingSetting,
  { listingTaskId, state, warningContent }: ListingTask,
  kind: Attention['kind'],
): Attention {
  return {
    kind,
    subject_id: listingTaskId,
    subject_kind: 'LISTING_TASK',
    platform_account_id: platformAccountId,
    warning_content_hash: null,
    is_failure_retryable: state === 'FAILED',
    ...(state === 'WARNING_HELD' && { listing_warning: { content: warningContent } }),
  };
}

function attentionsOfPage(
  product: Product,
  setting: ListingSetting,
  page: ListingPage,
  settings: SellerSettings,
): readonly Attention[] {
  const attentionOf = (kind: Attention['kind'], details: Partial<Attention> = {}): Attention => ({
    kind,
    subject_id: page.listingPageId,
    subject_kind: 'LISTING_PAGE',
    platform_account_id: setting.platformAccountId,
    warning_content_hash: null,
    is_failure_retryable: false,
    ...details,
  });
  const attentions: Attention[] = [];
  const issue = page.contentIssue;
  if (issue && issue.contentHash === shownHashOf(product, setting, page, settings)) {
    const content_issue_warning = {
      error_number: issue.errorNumber,
      platform_error_code: issue.platformErrorCode,
      platform_message: issue.platformMessage,
    };
    if (issue.state === 'AWAITING_REPLY') {
      const warning_content_hash = issue.contentHash;
      attentions.push(
        attentionOf('WARNING_REPLY_AWAITED', { warning_content_hash, content_issue_warning }),
      );
    }
    if (issue.state === 'REJECTED_BY_PLATFORM') {
      attentions.push(
        attentionOf('CONTENT_SYNC_FAILED', { is_failure_retryable: true, content_issue_warning }),
      );
    }
  }
  const failure = withdrawalFailureOf(product, setting, page, settings);
  if (failure) {
    const { errorNumber, platformMessage } = failure;
    attentions.push(
      attentionOf('WITHDRAWAL_FAILED', {
        is_failure_retryable: true,
        content_issue_warning: {
          error_number: errorNumber,
          platform_error_code: null,
          platform_message: platformMessage,
        },
      }),
    );
  }
  if (priceMismatchesOf(product, setting, page, settings).length > 0) {
    attentions.push(attentionOf('PLATFORM_PRICE_MISMATCH'));
  }
  if (fieldMismatchesOf(setting, page, settings).length > 0) {
    attentions.push(attentionOf('PLATFORM_LISTING_FIELD_MISMATCH'));
  }
  return attentions;
}

/** Of what the page is to say now: an issue with an earlier content is settled. */
export function shownHashOf(
  product: Product,
  setting: ListingSetting,
  page: ListingPage,
  settings: SellerSettings,
): string {
  const content = contentToShowOf(product, setting, page, settings);
  return shownContentOf(product, setting, content).contentHash;
}
