import { useLayoutEffect, useState } from 'react';
import { Image, type ImageProps } from 'react-native';
import placeholder from '../../../assets/icons/placeholder.png';
import { runInBackground } from '../../core/work';
import { Effect } from '../../effect';
import { getImageUrl } from '../../platform/Files';

type Props = Omit<ImageProps, 'source'> & { readonly path?: string | undefined };
interface FoundImage {
  readonly path: string | undefined;
  readonly source?: ImageProps['source'];
}
const noPicture: FoundImage = { path: undefined, source: placeholder };

/** Shows a person's picture from the app's files, or a placeholder if there is none. */
export const StoredImage = ({ path, ...props }: Props) => {
  const [found, setFound] = useState<FoundImage>(path === undefined ? noPicture : { path });
  useLayoutEffect(() => {
    if (path === undefined) return setFound(noPicture);
    const show = (address: string) => setFound({ path, source: address ? { uri: address } : placeholder });
    const search = runInBackground(Effect.map(getImageUrl(path), show), 'Failed to load a picture');
    return () => search.interruptUnsafe();
  }, [path]);
  // While a picture loads, the placeholder may stay visible, but not the picture of another person.
  const canShowFound = found.path === path || found.path === undefined;
  return <Image {...props} {...(canShowFound && found.source !== undefined && { source: found.source })} />;
};
