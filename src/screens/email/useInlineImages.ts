import { useContext, useEffect, useState } from 'react';
import { memoizePerObject } from '../../core/memoizePerObject';
import { catchAndLogFailure, runInBackground } from '../../core/work';
import { Effect } from '../../effect';
import type { EmailMessage } from '../../messages/email/EmailMessage';
import * as Files from '../../platform/Files';
import { CurrentSession } from '../../ui/framework/useSessionState';
import { getInlineImageIds } from '../../ui/native/email/htmlPage';

/** Splits the attachments of an e-mail into the images that its text shows, and the files to list below it. */
export const splitAttachments = memoizePerObject(({ emailMessageBody: body, attachments }: EmailMessage) => {
  const shown = body.__tpe === 'HtmlBody' ? getInlineImageIds(body.body) : new Set<string>();
  const isShown = ({ contentId }: (typeof attachments)[number]) => contentId !== undefined && shown.has(contentId);
  const others = attachments.filter((file) => !isShown(file));
  return {
    inline: attachments.filter(isShown),
    files: [...others.filter((file) => !file.contentId), ...others.filter((file) => file.contentId)],
  };
});

/** Loads the images in the text of an e-mail. `allTried` is true once each has been loaded or has failed. */
export const useInlineImages = (email: EmailMessage) => {
  const { runtime } = useContext(CurrentSession);
  const [images, setImages] = useState<ReadonlyMap<string, string>>(new Map());
  const { inline, files } = splitAttachments(email);
  const [allTried, setAllTried] = useState(inline.length === 0);

  useEffect(() => {
    if (inline.length === 0) return;
    const { httpService, fileDownload } = runtime;
    const load = Effect.flatMap(httpService.token({ verify: true }), (token) =>
      Effect.forEach(
        inline,
        ({ fileId, contentId = '' }) => {
          const image = Effect.flatMap(
            fileDownload.cachedEmailAttachment(fileId, contentId, token),
            Files.readAsDataUrl,
          );
          const show = (address: string) => setImages((known) => new Map(known).set(contentId, address));
          return catchAndLogFailure(Effect.map(image, show), 'Failed to load an inline image');
        },
        // Browsers send only six requests to a server at once, and Android has little memory for large photos.
        { concurrency: 2, discard: true },
      ),
    );
    const end = Effect.sync(() => setAllTried(true));
    const loading = runInBackground(Effect.ensuring(load, end), 'Unable to get HTTP token');
    return () => loading.interruptUnsafe();
  }, [runtime, inline]);
  return { images, allTried, files };
};
