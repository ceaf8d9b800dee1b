import { useLayoutEffect, useState } from 'react';
import { Image, type ImageProps } from 'react-native';
import placeholder from '../../../assets/icons/placeholder.png';
import { Effect, Fiber } from '../../effect';
import { imageAddress } from '../../platform/Files';

type Props = Omit<ImageProps, 'source'> & { readonly path?: string | undefined };

/** A person's picture out of the app's own files, and the common one for those who have none. */
export const StoredImage = ({ path, ...props }: Props) => {
  const [found, setFound] = useState({ path, address: '' });
  useLayoutEffect(() => {
    if (path === undefined) return setFound({ path, address: '' });
    const search = Effect.runFork(Effect.map(imageAddress(path), (address) => setFound({ path, address })));
    return () => void Effect.runFork(Fiber.interrupt(search));
  }, [path]);
  return <Image {...props} source={found.path === path && found.address ? { uri: found.address } : placeholder} />;
};
