import { useLayoutEffect, useState } from 'react';
import { Image, type ImageProps } from 'react-native';
import placeholder from '../../../assets/icons/placeholder.png';
import { run } from '../../core/work';
import { Effect } from '../../effect';
import { imageAddress } from '../../platform/Files';

type Props = Omit<ImageProps, 'source'> & { readonly path?: string | undefined };

/** A person's picture out of the app's own files, and the common one for those who have none. */
export const StoredImage = ({ path, ...props }: Props) => {
  const [found, setFound] = useState<{ readonly path: string; readonly address: string }>();
  useLayoutEffect(() => {
    if (path === undefined) return;
    const search = run(
      Effect.map(imageAddress(path), (address) => setFound({ path, address })),
      'Failed to find a picture',
    );
    return () => search.interruptUnsafe();
  }, [path]);
  if (path === undefined) return <Image {...props} source={placeholder} />;
  // Nothing until it is known: the common picture would flash up in every row that has its own.
  if (found?.path !== path) return <Image {...props} />;
  return <Image {...props} source={found.address ? { uri: found.address } : placeholder} />;
};
