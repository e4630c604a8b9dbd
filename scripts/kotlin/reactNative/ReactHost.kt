package com.facebook.react

import com.facebook.react.bridge.ReactContext

interface ReactApplication {
  val reactHost: ReactHost?
    get() = null
}

interface ReactHost {
  val currentReactContext: ReactContext?

  fun addBeforeDestroyListener(onBeforeDestroy: () -> Unit)

  fun removeBeforeDestroyListener(onBeforeDestroy: () -> Unit)
}
