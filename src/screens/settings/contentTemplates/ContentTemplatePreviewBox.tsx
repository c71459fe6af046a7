import type { ContentTemplateForm } from '#screens/catalogue/settings/contentTemplateForm.ts';
import { fieldLabelClass } from '#screens/kit/basics/controlClasses.ts';
import {
  contentTemplatePreviewOf,
  PreviewDescriptionPartKind,
  TITLE_FORMAT_NOT_PREVIEWABLE_TEXT,
} from './contentTemplatePreview.ts';

export function ContentTemplatePreviewBox({ form }: { readonly form: ContentTemplateForm }) {
  const { title, descriptionParts } = contentTemplatePreviewOf(form);
  return (
    <fieldset className="flex min-w-0 flex-col">
      <legend className={`${fieldLabelClass} mb-1`}>できあがりの例</legend>
      <div className="flex flex-col gap-2 rounded-lg border border-line bg-canvas p-3 text-sm leading-6">
        {title ? (
          <p className="font-semibold whitespace-pre-wrap">
            {title.textBeforeProductName}
            <mark className="rounded-xs bg-pressed text-ink">{title.productName}</mark>
            {title.textAfterProductName}
          </p>
        ) : (
          <p className="text-xs text-ink-faint">{TITLE_FORMAT_NOT_PREVIEWABLE_TEXT}</p>
        )}
        {descriptionParts.map(({ kind, text }, position) =>
          kind === PreviewDescriptionPartKind.TEMPLATE_TEXT ? (
            // biome-ignore lint/suspicious/noArrayIndexKey: both texts of a template may be the same
            <p key={position} className="whitespace-pre-wrap">
              {text}
            </p>
          ) : (
            <p key={kind} className="text-ink-faint italic">
              {text}
            </p>
          ),
        )}
      </div>
    </fieldset>
  );
}
