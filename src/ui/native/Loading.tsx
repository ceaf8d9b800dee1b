import { View } from 'react-native';
import { Container } from '../style/Container';
import { QvLoader } from './QvLoader';

/** Fills the place of content that is still loading. */
export const Loading = () => (
  <View style={[Container.fill, Container.centered]}>
    <QvLoader {...QvLoader.blue} />
  </View>
);
