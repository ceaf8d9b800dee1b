import { useEffect } from 'react';
import { isAndroid, isBrowser } from '../../../platform/Platform';
import { announce } from './announce';

/** Announces the text of an `aria-live` element whenever it changes. Only needed on iOS, which ignores `aria-live`. */
export const useLiveAnnouncement = (text: string | false | undefined) =>
  useEffect(() => {
    if (text && !isAndroid && !isBrowser) announce(text);
  }, [text]);
