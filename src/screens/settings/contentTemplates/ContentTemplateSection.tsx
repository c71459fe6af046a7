import { useMemo, useState } from 'react';
import { newServerReading } from '#screens/catalogue/saving/recordReading.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { noticeOfContentTemplateAnswer } from '#screens/catalogue/settings/contentTemplateAnswers.ts';
import type {
  ContentTemplate,
  ContentTemplateContent,
} from '#screens/catalogue/settings/contentTemplateForm.ts';
import { changedSettingFieldsOf } from '#screens/catalogue/settingValues/settingRecords.ts';
import {
  buttonQuietClass,
  buttonQuietDangerClass,
  buttonSecondaryClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { StatusBadge } from '#screens/kit/conditions/StatusBadge.tsx';
import { askConfirmation } from '#screens/kit/confirmDialog/confirmDialog.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import { useRereadOnScreenReturn } from '#screens/navigation/rereads/screenRereads.ts';
import { SectionArrivalFrame } from '#screens/navigation/SectionArrivalFrame.tsx';
import { CONTENT_TEMPLATES_SECTION_MARK } from '#screens/navigation/screenPaths/settingsScreenPaths.ts';
import { SettingsSurface } from '../SettingsSurface.tsx';
import { ContentTemplateEditingForm } from './ContentTemplateEditingForm.tsx';

export type ContentTemplateSectionPort = {
  readonly readContentTemplates: () => Promise<ServerAnswer<readonly ContentTemplate[]>>;
  readonly createContentTemplate: (
    content: ContentTemplateContent,
    isDefault: boolean,
  ) => Promise<ServerAnswer>;
  readonly editContentTemplate: (
    contentTemplateId: number,
    content: ContentTemplateContent,
  ) => Promise<ServerAnswer>;
  readonly deleteContentTemplate: (contentTemplateId: number) => Promise<ServerAnswer>;
  readonly setDefaultContentTemplate: (contentTemplateId: number) => Promise<ServerAnswer>;
};

/** The seller's patterns for new products. */
export function ContentTemplateSection({ port }: { readonly port: ContentTemplateSectionPort }) {
  const { templates, readingNotice, isSending, sendingNotice, send, readAnew, clearSendingNotice } =
    useContentTemplates(port);
  const [openedForm, setOpenedForm] = useState<OpenedForm | null>(null);

  const openForm = (template: ContentTemplate | null) => {
    clearSendingNotice();
    setOpenedForm({ template, wasSent: false });
  };
  const save = async ({ template, wasSent }: OpenedForm, typed: ContentTemplateContent) => {
    const isSaved = template
      ? await send(template, async () => {
          // All of it is sent: what the seller left alone, as another device may have it by now.
          const present = wasSent ? null : await readAnew(template);
          const edit = present && { ...present, ...changedSettingFieldsOf(template, typed) };
          return port.editContentTemplate(template.contentTemplateId, edit ?? typed);
        })
      : await send(null, () => port.createContentTemplate(typed, false));
    setOpenedForm(isSaved ? null : { template, wasSent: true });
  };
  const remove = async (template: ContentTemplate) => {
    const isConfirmed = await askConfirmation({
      title: `「${template.name}」を消しますか？`,
      description: 'この商品テンプレートで作った商品のタイトルと説明は変わりません。',
      sections: [],
      confirmLabel: '消す',
    });
    if (!isConfirmed) return;
    const isRemoved = await send(template, () =>
      port.deleteContentTemplate(template.contentTemplateId),
    );
    if (isRemoved) {
      setOpenedForm((opened) =>
        opened?.template?.contentTemplateId === template.contentTemplateId ? null : opened,
      );
    }
  };

  return (
    <SectionArrivalFrame
      sectionMark={CONTENT_TEMPLATES_SECTION_MARK}
      elementKind="div"
      className="rounded-xl"
    >
      <SettingsSurface>
        <p className="text-sm leading-6 text-ink-soft">
          写真を上げる画面で選ぶと、タイトルの形と説明の先頭・末尾を使って商品を作ります。既定の商品テンプレートが選ばれた状態から始まります。
        </p>
        {readingNotice && <ScreenNoticeLine notice={readingNotice} />}
        {templates?.length === 0 && !readingNotice && (
          <p className="text-sm text-ink-soft">まだ商品テンプレートはありません。</p>
        )}
        {templates && templates.length > 0 && (
          <ul className="divide-y divide-line">
            {templates.map((template) => (
              <ContentTemplateLine
                key={template.contentTemplateId}
                template={template}
                isDisabled={isSending}
                onEdit={() => openForm(template)}
                onMakeDefault={() =>
                  send(template, () => port.setDefaultContentTemplate(template.contentTemplateId))
                }
                onRemove={() => remove(template)}
              />
            ))}
          </ul>
        )}
        {openedForm ? (
          <ContentTemplateEditingForm
            key={openedForm.template?.contentTemplateId ?? 'new'}
            template={openedForm.template}
            isSending={isSending}
            sendingNotice={sendingNotice}
            onSave={(content) => save(openedForm, content)}
            onCancel={() => setOpenedForm(null)}
          />
        ) : (
          <>
            {sendingNotice && <ScreenNoticeLine notice={sendingNotice} />}
            <button
              type="button"
              disabled={isSending}
              onClick={() => openForm(null)}
              className={cn(buttonSecondaryClass, buttonSizeClass.medium, 'self-start')}
            >
              商品テンプレートを作る
            </button>
          </>
        )}
      </SettingsSurface>
    </SectionArrivalFrame>
  );
}

type OpenedForm = {
  /** As it was when the form was opened; null for a new one. */
  readonly template: ContentTemplate | null;
  /** Then the server may have it, and what was typed back since is a change as well. */
  readonly wasSent: boolean;
};

function ContentTemplateLine({
  template,
  isDisabled,
  onEdit,
  onMakeDefault,
  onRemove,
}: {
  readonly template: ContentTemplate;
  readonly isDisabled: boolean;
  readonly onEdit: () => void;
  readonly onMakeDefault: () => void;
  readonly onRemove: () => void;
}) {
  return (
    <li className="flex flex-wrap items-center justify-end gap-x-2 gap-y-1 py-2">
      <span className="flex min-w-[min(8rem,100%)] flex-1 items-center gap-2">
        <span className="min-w-0 text-sm font-medium wrap-anywhere">{template.name}</span>
        {template.isDefault && <StatusBadge label="既定" tone="neutral" />}
      </span>
      <span className="flex gap-1">
        <button type="button" disabled={isDisabled} onClick={onEdit} className={buttonQuietClass}>
          直す
        </button>
        {!template.isDefault && (
          <button
            type="button"
            disabled={isDisabled}
            onClick={onMakeDefault}
            className={buttonQuietClass}
          >
            既定にする
          </button>
        )}
        <button
          type="button"
          disabled={isDisabled}
          onClick={onRemove}
          className={buttonQuietDangerClass}
        >
          消す
        </button>
      </span>
    </li>
  );
}

/** The templates as the server has them, and one change to them at a time. */
function useContentTemplates(port: ContentTemplateSectionPort) {
  const reading = useMemo(
    () => newServerReading(port.readContentTemplates, noticeOfContentTemplateAnswer),
    [port],
  );
  const { record, notice } = useRecordReading(reading);
  // The seller may have changed them on another device meanwhile.
  useRereadOnScreenReturn(reading.reread);
  const [isSending, setIsSending] = useState(false);
  const [sendingNotice, setSendingNotice] = useState<CustomerNotice | null>(null);

  /** Takes the template that the call concerns, if it exists. Gives whether the change was made. */
  const send = async (
    template: ContentTemplate | null,
    call: () => Promise<ServerAnswer>,
  ): Promise<boolean> => {
    setIsSending(true);
    const answer = await call();
    const isDone = answer.kind === ServerAnswerKind.DONE;
    setSendingNotice(
      isDone
        ? null
        : noticeOfContentTemplateAnswer(answer, template ? { templateName: template.name } : {}),
    );
    // No second press creates the template again before the seller sees it in the list. Perhaps only the
    // answer got lost.
    await reading.reread();
    setIsSending(false);
    return isDone;
  };

  return {
    templates: record,
    readingNotice: notice,
    isSending,
    sendingNotice,
    send,
    readAnew: async ({ contentTemplateId: id }: ContentTemplate) => {
      await reading.reread();
      return reading.latest().record?.find(({ contentTemplateId }) => contentTemplateId === id);
    },
    clearSendingNotice: () => setSendingNotice(null),
  };
}
