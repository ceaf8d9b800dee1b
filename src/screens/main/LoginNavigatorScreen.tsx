import { Text, View } from 'react-native';
import { Pure } from '../../ui/framework/kinds';

export const LoginNavigatorScreen = Pure<object>()({
  displayName: 'LoginNavigatorScreen',
  render: () => (
    <View>
      <Text>Quelvan</Text>
    </View>
  ),
});
