package com.facebook.react.modules.websocket

import com.facebook.react.modules.network.CustomClientBuilder

object WebSocketModule {
  @JvmStatic fun setCustomClientBuilder(builder: CustomClientBuilder?) {}
}
