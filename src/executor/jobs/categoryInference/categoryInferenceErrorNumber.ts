import {
  CATEGORY_INFERENCE_GUIDE,
  PROGRAMMING_MISTAKE_GUIDE,
} from '#executor/jobs/errors/jobCustomerGuides.ts';
import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';

export const CategoryInferenceJobErrorNumber = {
  MAX_IMAGES_TO_TRY_NOT_POSITIVE_INTEGER: {
    number: 'E-JOB-310',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      '写真からの推論の口の maxImagesToTry（{maxImagesToTry}）が 1 以上の整数でない。上限はアダプタの宣言で、メルカリは 3、ラクマは 5',
    howToFix:
      'そのフリマの ImageCategoryInferencePort の maxImagesToTry を、1 以上の整数の定数にする（0 では写真を 1 枚も試さずに候補 0 件と記録してしまう）',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  PHOTO_NOT_FETCHED_WITHOUT_CANDIDATES: {
    number: 'E-JOB-311',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      '出品設定 {listingSettingId} で、試した写真から候補が出ず、取れなかった写真が 1 枚以上あったので、何も記録しなかった（試していない写真があるのに候補 0 件と記録すると、同じ写真ではもう推論しない）',
    howToFix:
      '署名つきの画像の URL の読み直しと、画像の中身の読みの記録を見る。同じ写真は、同じ起動の間にもう 1 回だけ試し、その後は次に起動するまで試さない',
    customerGuide: CATEGORY_INFERENCE_GUIDE,
  },
  LOGGED_OUT_FOR_CATEGORY_INFERENCE: {
    number: 'E-JOB-312',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      '推論にログインの要るフリマ {platformCode} のアカウント {platformAccountId} が、始めるときにログインしていなかったので、対象を読まず、推論も記録もしなかった',
    howToFix:
      'お客様が再ログインすると、次の回に推論する。続くときは、ログインの確認の記録と、ログアウトしたアカウントの仕事を待ち行列から外しているかを見る',
    customerGuide: CATEGORY_INFERENCE_GUIDE,
  },
  CATEGORY_INFERENCE_TARGET_WITHOUT_INPUT: {
    number: 'E-JOB-313',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      '{componentName}: 出品設定 {listingSettingId} の推論の対象に、{categoryInferenceKind} の推論のもと（写真なら 1 枚以上の画像、題なら空でない題）が無い。サーバは、もとの無い対象を作らない約束',
    howToFix: 'サーバの対象の読みか、カテゴリ推論のサーバの口の読み替えを直す',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  CATEGORY_INFERENCE_PORT_NOT_MATCHING_KIND: {
    number: 'E-JOB-314',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'サーバの言うフリマ {platformCode} の推論の種類 {categoryInferenceKind} と、アダプタの推論の口の種類 {portInferenceKind} が違う',
    howToFix:
      'アダプタに、サーバの言う種類の categoryInference の口を持たせるか、サーバのフリマの宣言を直す',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
} as const satisfies Record<string, ErrorNumberEntry>;
