package com.facebook.react.bridge

import android.content.Context
import android.content.ContextWrapper

abstract class ReactContext(base: Context) : ContextWrapper(base)

interface WritableMap

object Arguments {
  @JvmStatic
  fun createMap(): WritableMap = object : WritableMap {}
}
