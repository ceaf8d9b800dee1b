import { View } from 'react-native';
import { Container } from '../style/Container';
import { QvLoader } from './QvLoader';

/** Fills the place of what is being read. */
export const Loading = () => (
  <View style={[Container.fill, Container.centered]}>
    <QvLoader {...QvLoader.blue} />
  </View>
);
