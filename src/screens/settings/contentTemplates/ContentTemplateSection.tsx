import { useMemo, useState } from 'react';
import { newServerReading } from '#screens/catalogue/saving/recordReading.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { LostAnswers, SettledBy } from '#screens/catalogue/serverAnswers/lostAnswers.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { noticeOfContentTemplateAnswer } from '#screens/catalogue/settings/contentTemplateAnswers.ts';
import type {
  ContentTemplate,
  ContentTemplateContent,
} from '#screens/catalogue/settings/contentTemplateForm.ts';
import {
  changedSettingFieldsOf,
  isEditSaved,
} from '#screens/catalogue/settingValues/settingRecords.ts';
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
import type { SelvioContentTemplateServer } from '#screens/server/product/contentTemplateServer.ts';
import { SettingsSurface } from '../SettingsSurface.tsx';
import { ContentTemplateEditingForm } from './ContentTemplateEditingForm.tsx';

export type ContentTemplateSectionPort = Pick<
  SelvioContentTemplateServer,
  | 'readContentTemplates'
  | 'createContentTemplate'
  | 'editContentTemplate'
  | 'deleteContentTemplate'
  | 'setDefaultContentTemplate'
>;

/** The seller's patterns for new products. */
export function ContentTemplateSection({ port }: { readonly port: ContentTemplateSectionPort }) {
  const { templates, readingNotice, isSending, sendingNotice, readNow, send, clearSendingNotice } =
    useContentTemplates(port);
  const [openedForm, setOpenedForm] = useState<{
    /** As it was when the form was opened; null for a new one. */
    readonly template: ContentTemplate | null;
  } | null>(null);

  const openForm = (template: ContentTemplate | null) => {
    clearSendingNotice();
    setOpenedForm({ template });
  };
  const save = async (template: ContentTemplate | null, content: ContentTemplateContent) => {
    const change = template ? changedSettingFieldsOf(template, content) : content;
    const isSaved = await send(
      template,
      async () => {
        if (!template) return port.createContentTemplate(content, false);
        const present = await readNow(template);
        return present
          ? port.editContentTemplate(template.contentTemplateId, { ...present, ...change })
          : { kind: ServerAnswerKind.NOT_REACHED };
      },
      (latest) =>
        latest.some(
          (one) => (!template || isSameTemplate(one, template)) && isEditSaved(one, change),
        ),
    );
    if (isSaved) setOpenedForm(null);
  };
  const remove = async (template: ContentTemplate) => {
    const isConfirmed = await askConfirmation({
      title: `「${template.name}」を消しますか？`,
      description: 'この商品テンプレートで作った商品のタイトルと説明は変わりません。',
      sections: [],
      confirmLabel: '消す',
    });
    if (!isConfirmed) return;
    const isRemoved = await send(
      template,
      () => port.deleteContentTemplate(template.contentTemplateId),
      (latest) => !latest.some((one) => isSameTemplate(one, template)),
    );
    if (isRemoved) {
      setOpenedForm((opened) =>
        opened?.template && isSameTemplate(opened.template, template) ? null : opened,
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
                  send(
                    template,
                    () => port.setDefaultContentTemplate(template.contentTemplateId),
                    (latest) =>
                      latest.some((one) => one.isDefault && isSameTemplate(one, template)),
                  )
                }
                onRemove={() => remove(template)}
              />
            ))}
          </ul>
        )}
        {openedForm && (
          <ContentTemplateEditingForm
            key={openedForm.template?.contentTemplateId ?? 'new'}
            template={openedForm.template}
            isSending={isSending}
            sendingNotice={sendingNotice}
            onSave={(content) => save(openedForm.template, content)}
            onCancel={() => setOpenedForm(null)}
          />
        )}
        {/* Only once the templates are read: they would push the button away from under a press. */}
        {!openedForm && (templates || readingNotice) && (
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

  /** A template is saved whole, and another device may have changed it since it was shown. */
  const readNow = async (template: ContentTemplate): Promise<ContentTemplate | null> => {
    const notice = await reading.noticeBeforeSending();
    const latest = reading.latest().record?.find((one) => isSameTemplate(one, template));
    return notice ? null : (latest ?? template);
  };

  /** Takes the template that the call concerns, if it exists. Gives whether the change was made. */
  const send = async (
    template: ContentTemplate | null,
    call: () => Promise<ServerAnswer>,
    isDoneOn: (latest: readonly ContentTemplate[]) => boolean,
  ): Promise<boolean> => {
    setIsSending(true);
    const answer = await call();
    // No second press creates the template again before the seller sees it in the list.
    const settledBy = await new LostAnswers().rereadAfter('change', answer, reading, isDoneOn);
    setIsSending(false);
    const isDone = answer.kind === ServerAnswerKind.DONE || settledBy === SettledBy.THIS_ANSWER;
    setSendingNotice(
      isDone
        ? null
        : noticeOfContentTemplateAnswer(answer, template ? { templateName: template.name } : {}),
    );
    return isDone;
  };

  return {
    templates: record,
    readingNotice: notice,
    isSending,
    sendingNotice,
    readNow,
    send,
    clearSendingNotice: () => setSendingNotice(null),
  };
}

function isSameTemplate(one: ContentTemplate, other: ContentTemplate): boolean {
  return one.contentTemplateId === other.contentTemplateId;
}
