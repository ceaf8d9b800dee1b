import { useContext, useEffect, useState } from 'react';
import { onceForEach } from '../../core/onceForEach';
import { logFailure, run } from '../../core/work';
import { Effect } from '../../effect';
import type { EmailMessage } from '../../messages/email/EmailMessage';
import * as Files from '../../platform/Files';
import { CurrentSession } from '../../ui/framework/useSessionState';
import { shownImages } from '../../ui/native/htmlPage';

/** The images that its text shows, and the files that stand below it. */
export const attachmentsOf = onceForEach(({ emailMessageBody: body, attachments }: EmailMessage) => {
  const shown = body.__tpe === 'HtmlBody' ? shownImages(body.body) : new Set<string>();
  const isShown = ({ contentId }: (typeof attachments)[number]) => contentId !== undefined && shown.has(contentId);
  const others = attachments.filter((file) => !isShown(file));
  return {
    inline: attachments.filter(isShown),
    files: [...others.filter((file) => !file.contentId), ...others.filter((file) => file.contentId)],
  };
});

/** The images within an e-mail's text, each as soon as it is there, and the files that stand below the text. */
export const useInlineImages = (email: EmailMessage) => {
  const { runtime } = useContext(CurrentSession);
  const [images, setImages] = useState<ReadonlyMap<string, string>>(new Map());
  const { inline, files } = attachmentsOf(email);
  const [allTried, setAllTried] = useState(inline.length === 0);

  useEffect(() => {
    if (inline.length === 0) return;
    const { httpService, fileDownload } = runtime;
    const load = Effect.flatMap(httpService.token({ verify: true }), (token) =>
      Effect.forEach(
        inline,
        ({ fileId, contentId = '' }) => {
          const image = Effect.flatMap(fileDownload.cachedEmailAttachment(fileId, contentId, token), Files.dataAddress);
          const show = (address: string) => setImages((known) => new Map(known).set(contentId, address));
          return logFailure(Effect.map(image, show), 'Failed to load an image of an e-mail');
        },
        { concurrency: 4, discard: true },
      ),
    );
    const end = Effect.sync(() => setAllTried(true));
    const loading = run(Effect.ensuring(load, end), 'Unable to get HTTP token');
    return () => loading.interruptUnsafe();
  }, [runtime, inline]);
  return { images, allTried, files };
};
